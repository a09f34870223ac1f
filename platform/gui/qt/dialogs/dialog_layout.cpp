#include "platform/gui/qt/dialogs/dialog_layout.hpp"

#include "platform/gui/qt/dialogs/controls.hpp"
#include "platform/gui/qt/painting/look.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QEvent>
#include <QGridLayout>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

#include <algorithm>

namespace kv {
namespace {

constexpr int number_width = 10;  // characters of a field that is not told otherwise

// The toolkit's own takes the keys that press a button, on GNOME also Enter, from the fields in it.
struct tgroup : QGroupBox {
  using QGroupBox::QGroupBox;
  bool event(QEvent* event) override {
    return event->type() == QEvent::KeyPress ? QWidget::event(event) : QGroupBox::event(event);
  }
};

int characters(const QWidget& widget, int count) { return widget.fontMetrics().horizontalAdvance('0') * count; }
int line_height(const QWidget& widget) { return kv::line_height(widget.font()); }

// Fields for texts take the room that there is, those for numbers don't.
bool takes_text(const tcontrol_description& control) {
  const bool has_unit = control.unit_id != 0 || !control.unit.empty();
  return control.kind == tcontrol::edit &&
         (control.lines > 1 || (control.width > number_width * 3 / 2 && !has_unit && control.pick_id == 0));
}

bool is_combo(const tcontrol_description& control) {
  return control.kind == tcontrol::combo || control.kind == tcontrol::editable_combo;
}

bool is_caption_above(const tcontrol_description& control) {
  return (control.kind == tcontrol::list || (control.kind == tcontrol::edit && control.lines > 1)) &&
         (!control.caption.empty() || control.caption_id != 0);
}

bool is_caption_beside(const tcontrol_description& control) {
  switch (control.kind) {
    case tcontrol::edit:
    case tcontrol::combo:
    case tcontrol::editable_combo:
    case tcontrol::scroll_bar:
    case tcontrol::drawn:
      return !is_caption_above(control) && (!control.caption.empty() || control.caption_id != 0);
    default:
      return false;
  }
}

bool begins_with_caption(const tdialog_item& item) {
  if (item.kind == tdialog_item::tkind::control) return is_caption_above(item.control);
  return item.kind == tdialog_item::tkind::column && !item.items.empty() && begins_with_caption(item.items.front());
}

// Keeps what stands in a row or column together at its beginning, unless something in it uses the room.
void close(QBoxLayout& layout) {
  bool across = layout.direction() == QBoxLayout::LeftToRight;
  if (!(layout.expandingDirections() & (across ? Qt::Horizontal : Qt::Vertical))) layout.addStretch(1);
}

// A long text goes on in further lines of about the same length.
void fold(QLabel& label, int limit) {
  label.setWordWrap(false);
  label.setMinimumSize(0, 0);
  if (label.sizeHint().width() <= limit) return;
  label.setWordWrap(true);
  const int height = label.heightForWidth(limit), step = characters(label, 1);
  int width = limit;
  while (width > limit / 2 && label.heightForWidth(width - step) == height) width -= step;
  label.setMinimumSize(width, height);
}

// As large as what it holds; scrolls only what the screen has no room for.
class tcontent_area : public QScrollArea {
 public:
  tcontent_area() {
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setWidget(new QWidget);
    setFocusPolicy(Qt::NoFocus);
  }
  QSize sizeHint() const override { return fitted(widget()->sizeHint()); }
  QSize minimumSizeHint() const override { return fitted(widget()->minimumSizeHint()); }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (object == widget() && event->type() == QEvent::LayoutRequest) updateGeometry();
    return QScrollArea::eventFilter(object, event);
  }

 private:
  QSize fitted(QSize size) const {
    QSize room = screen()->availableSize() - QSize(2, 8) * line_height(*this);  // for the frame and the buttons
    const bool too_wide = size.width() > room.width(), too_high = size.height() > room.height();
    if (too_wide) size.rheight() += horizontalScrollBar()->sizeHint().height();
    if (too_high) size.rwidth() += verticalScrollBar()->sizeHint().width();
    return size.boundedTo(room);
  }
};

}  // namespace

int updown_of(const tdialog_item& content, int edit) {
  const tcontrol_description& control = content.control;
  if (content.kind == tdialog_item::tkind::control)
    return control.kind == tcontrol::updown && control.partner == edit ? control.id : 0;
  for (const tdialog_item& inner : content.items)
    if (int id = updown_of(inner, edit)) return id;
  return 0;
}

tdialog_layout::tdialog_layout(QWidget& into, const tdialog_description& description) : description_(description) {
  auto* all = new QVBoxLayout(&into);
  auto* area = new tcontent_area;
  content_ = area->widget();
  all->addWidget(area);
  auto* column = new QVBoxLayout(content_);
  column->setContentsMargins(0, 0, 0, 0);
  add_column(description.content.items, *column);
  if (!description.buttons.empty()) {
    all->addSpacing(line_height(into) / 2);
    add_buttons(description.buttons, *all);
  }
  align();
}

void tdialog_layout::add_column(const std::vector<tdialog_item>& items, QBoxLayout& into) {
  // Buttons under each other have one width.
  const bool only_buttons = std::ranges::all_of(items, [](const tdialog_item& item) {
    return item.kind == tdialog_item::tkind::control && item.control.kind == tcontrol::button;
  });
  for (const tdialog_item& item : items) add(item, into, !only_buttons);
  close(into);
}

void tdialog_layout::add_row(const std::vector<tdialog_item>& items, QBoxLayout& into) {
  const int line = line_height(*content_);
  const bool beside_list = std::ranges::any_of(items, begins_with_caption);
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (i > 0 && is_caption_beside(items[i].control)) into.addSpacing(line);
    QScopedValueRollback side(side_, i > 0 ? ++sides_ : side_);
    add(items[i], into, i == 0 && items.size() > 1);
    // The buttons beside a list begin at its upper edge, not at its caption's.
    if (beside_list && items[i].kind == tdialog_item::tkind::column && !begins_with_caption(items[i]))
      static_cast<QBoxLayout*>(into.itemAt(into.count() - 1)->layout())->insertSpacing(0, line * 11 / 7);
  }
  close(into);
}

void tdialog_layout::add(const tdialog_item& item, QBoxLayout& into, bool leads) {
  const bool beside = into.direction() == QBoxLayout::LeftToRight;
  QScopedValueRollback section(section_);
  switch (item.kind) {
    case tdialog_item::tkind::control:
      if (beside) section_ = 0;
      return add_control(item.control, into, leads);
    case tdialog_item::tkind::table:
      return add_table(item.items, into);
    case tdialog_item::tkind::group: {
      auto* group = new tgroup(to_qt(item.caption), content_);
      into.addWidget(group);
      parts_.push_back({.id = item.id, .widget = group});
      section_ = ++sections_;
      QScopedValueRollback inside(groups_, groups_ + 1);
      return add_column(item.items, *new QVBoxLayout(group));
    }
    case tdialog_item::tkind::column: {
      auto* column = new QVBoxLayout;
      into.addLayout(column);
      if (beside) section_ = ++sections_;
      return add_column(item.items, *column);
    }
    case tdialog_item::tkind::row: {
      auto* row = new QHBoxLayout;
      into.addLayout(row);
      return add_row(item.items, *row);
    }
  }
}

void tdialog_layout::add_table(const std::vector<tdialog_item>& rows, QBoxLayout& into) {
  auto* grid = new QGridLayout;
  into.addLayout(grid);
  for (int row = 0; row < std::ssize(rows); ++row) {
    const std::vector<tdialog_item>& cells = rows[static_cast<std::size_t>(row)].items;
    for (int column = 0; column < std::ssize(cells); ++column) {
      auto* cell = new QHBoxLayout;
      add(cells[static_cast<std::size_t>(column)], *cell, column == 0);
      grid->addLayout(cell, row, column);
    }
  }
  grid->setColumnStretch(grid->columnCount(), 1);
}

tlaid_out& tdialog_layout::make_part(const tcontrol_description& control) {
  const bool has_updown = updown_of(description_.content, control.id) != 0;
  tlaid_out part{.control = &control, .id = control.id, .widget = make_widget(control, has_updown)};
  part.section = section_;
  if (control.kind == tcontrol::edit && !takes_text(control))
    part.widget->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
  if (is_caption_above(control) || is_caption_beside(control)) {
    part.caption = make_label(control.caption);
    part.caption->setBuddy(part.widget);
  }
  if (control.unit_id != 0 || !control.unit.empty()) part.unit = make_label(control.unit);
  if (control.pick_id != 0) {
    part.pick = new QPushButton("?");
    part.pick->setFocusPolicy(Qt::ClickFocus);
  }
  if (!control.hint.empty()) part.widget->setToolTip(to_qt(control.hint));
  return parts_.emplace_back(part);
}

void tdialog_layout::add_control(const tcontrol_description& control, QBoxLayout& into, bool leads) {
  if (control.kind == tcontrol::updown) return;
  tlaid_out& part = make_part(control);
  if (is_caption_above(control)) {
    auto* column = new QVBoxLayout;
    into.addLayout(column);
    column->addWidget(part.caption);
    column->addWidget(part.widget);
    return;
  }
  auto* line = new QHBoxLayout;
  into.addLayout(line);
  if (part.caption) line->addWidget(part.caption);
  line->addWidget(part.widget);
  if (part.unit) line->addWidget(part.unit);
  if (part.pick) line->addWidget(part.pick);
  if (!leads) return;
  if (into.direction() == QBoxLayout::TopToBottom) close(*line);
  if (part.caption) leading_.push_back({part.caption, groups_, side_});
  if (control.kind == tcontrol::label && into.direction() == QBoxLayout::LeftToRight)
    leading_.push_back({static_cast<QLabel*>(part.widget), groups_, side_});
}

void tdialog_layout::add_buttons(const std::vector<tcontrol_description>& buttons, QBoxLayout& into) {
  auto* row = new QHBoxLayout;
  into.addLayout(row);
  row->addStretch(1);
  int at_left = 0;
  for (const tcontrol_description& button : buttons) {
    QWidget* widget = make_part(button).widget;
    bottom_.push_back(widget);
    if (button.id == 998) row->insertWidget(at_left++, widget);
    else row->addWidget(widget);
  }
}

void tdialog_layout::align() {
  for (const tlaid_out& part : parts_)
    if (part.caption) fold(*part.caption, characters(*content_, 32));
  for (int section = 0; section <= sections_; ++section) align_section(section);
  align_captions();
  int button = characters(*content_, 12);
  for (QWidget* widget : bottom_) button = std::max(button, widget->sizeHint().width());
  for (QWidget* widget : bottom_) widget->setMinimumWidth(button);
  forget_sizes();
}

// Until a window is shown its layouts keep the sizes that they asked for first.
void tdialog_layout::forget_sizes() {
  std::vector<QWidget*> holders;  // from the inner ones to the window
  for (const tlaid_out& part : parts_)
    if (!part.control) holders.insert(holders.begin(), part.widget);
  for (QWidget* outer = content_; outer; outer = outer->isWindow() ? nullptr : outer->parentWidget())
    holders.push_back(outer);
  for (QWidget* holder : holders) {
    if (QLayout* layout = holder->layout()) {
      layout->invalidate();
      layout->activate();
    }
    holder->updateGeometry();
  }
}

// All have one width, except on a side where that would tear short captions from their fields.
void tdialog_layout::align_captions() {
  const int group_margin = line_height(*content_);
  std::vector<int> fields(static_cast<std::size_t>(sides_) + 1);  // where they begin, from the edge of the side
  for (const tleading& one : leading_) {
    int& field = fields[static_cast<std::size_t>(one.side)];
    field = std::max(field, one.caption->sizeHint().width() + one.groups * group_margin);
  }
  const int widest = *std::ranges::max_element(fields);
  for (const tleading& one : leading_) {
    int field = fields[static_cast<std::size_t>(one.side)];
    if (widest - field < characters(*content_, 12)) field = widest;
    one.caption->setMinimumWidth(field - one.groups * group_margin);
  }
}

// Units have one width, so that the "?" buttons stand under each other; lists to choose from reach to the same edge.
void tdialog_layout::align_section(int section) {
  const int line = line_height(*content_), gap = line * 4 / 7;
  std::vector<const tlaid_out*> here;
  for (const tlaid_out& part : parts_)
    if (part.control && part.section == section) here.push_back(&part);
  int unit = 0, choice = 0;
  for (const tlaid_out* part : here)
    if (part->unit) unit = std::max(unit, part->unit->sizeHint().width());
  for (const tlaid_out* part : here) {
    size_widget(*part);
    if (part->pick) part->pick->setFixedWidth(line * 2);
    if (section == 0) continue;
    if (part->unit) part->unit->setMinimumWidth(unit);
    int width = std::max(part->widget->sizeHint().width(), part->widget->minimumWidth());
    if (part->unit) width += gap + unit;
    if (part->pick) width += gap + line * 2;
    if (is_combo(*part->control) || part->unit) choice = std::max(choice, width);
  }
  for (const tlaid_out* part : here)
    if (section != 0 && is_combo(*part->control)) part->widget->setMinimumWidth(choice);
}

void tdialog_layout::size_widget(const tlaid_out& part) {
  const tcontrol_description& control = *part.control;
  const int line = line_height(*content_);
  auto wide = [&](int usual) { return characters(*content_, control.width > 0 ? control.width : usual) + line; };
  switch (control.kind) {
    case tcontrol::edit:
      if (control.lines > 1)
        return part.widget->setMinimumSize(wide(40), part.widget->fontMetrics().height() * control.lines + line);
      if (!takes_text(control)) return part.widget->setFixedWidth(wide(number_width));
      return part.widget->setMinimumWidth(wide(number_width));
    case tcontrol::combo:
    case tcontrol::editable_combo:
      return part.widget->setMinimumWidth(wide(number_width));
    case tcontrol::list:
      return part.widget->setMinimumSize(wide(24), line * 3 / 2 * std::max(control.lines, 4) + line / 2);
    case tcontrol::scroll_bar:
    case tcontrol::drawn:
      return part.widget->setMinimumSize(wide(24), line * (control.lines + 1) - 2);
    case tcontrol::label:
      fold(*static_cast<QLabel*>(part.widget), characters(*content_, 70));
      if (control.width > 0) part.widget->setMinimumWidth(characters(*content_, control.width));
      return;
    default:
      return;
  }
}

}  // namespace kv
