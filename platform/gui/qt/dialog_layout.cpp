#include "platform/gui/qt/dialog_layout.hpp"

#include "platform/gui/qt/controls.hpp"
#include "platform/gui/qt/text.hpp"

#include <QComboBox>
#include <QGridLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>

#include <algorithm>

namespace kv {
namespace {

constexpr int number_width = 10;  // characters of a field that is not told otherwise

int characters(const QWidget& widget, int count) { return widget.fontMetrics().horizontalAdvance('0') * count; }

bool stands_below_caption(const tcontrol_description& control) {
  return control.kind == tcontrol::list || (control.kind == tcontrol::edit && control.lines > 1);
}

bool has_caption_before(const tcontrol_description& control) {
  switch (control.kind) {
    case tcontrol::edit:
    case tcontrol::combo:
    case tcontrol::editable_combo:
    case tcontrol::list:
    case tcontrol::scroll_bar:
    case tcontrol::drawn:
      return !control.caption.empty() || control.caption_id != 0;
    default:
      return false;
  }
}

// Keeps what stands in a row or column together at its beginning, unless something in it uses the room.
void close(QBoxLayout& layout) {
  bool across = layout.direction() == QBoxLayout::LeftToRight;
  if (!(layout.expandingDirections() & (across ? Qt::Horizontal : Qt::Vertical))) layout.addStretch(1);
}

// A long text goes on in further lines.
void fold(QLabel& label, int limit) {
  label.setWordWrap(false);
  label.setMinimumSize(0, 0);
  if (label.sizeHint().width() <= limit) return;
  label.setWordWrap(true);
  label.setMinimumSize(limit, label.heightForWidth(limit));
}

}  // namespace

tdialog_layout::tdialog_layout(QWidget& into, const tdialog_description& description)
    : into_(into), description_(description) {
  auto* all = new QVBoxLayout(&into);
  add_inner(description.content, *all);
  if (!description.buttons.empty()) add_buttons(description.buttons, *all);
  align();
}

void tdialog_layout::add_inner(const tdialog_item& item, QBoxLayout& into) {
  bool row = item.kind == tdialog_item::tkind::row;
  for (std::size_t i = 0; i < item.items.size(); ++i) add(item.items[i], into, !row || i == 0);
  close(into);
}

void tdialog_layout::add(const tdialog_item& item, QBoxLayout& into, bool leads) {
  switch (item.kind) {
    case tdialog_item::tkind::control:
      return add_control(item.control, into, leads);
    case tdialog_item::tkind::table:
      return add_table(item, into);
    case tdialog_item::tkind::group: {
      auto* group = new QGroupBox(to_qt(item.caption), &into_);
      into.addWidget(group);
      parts_.push_back({.id = item.id, .widget = group});
      return add_inner(item, *new QVBoxLayout(group));
    }
    case tdialog_item::tkind::row:
    case tdialog_item::tkind::column: {
      bool row = item.kind == tdialog_item::tkind::row;
      auto* inner = new QBoxLayout(row ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
      into.addLayout(inner);
      return add_inner(item, *inner);
    }
  }
}

void tdialog_layout::add_table(const tdialog_item& table, QBoxLayout& into) {
  auto* grid = new QGridLayout;
  into.addLayout(grid);
  for (int row = 0; row < std::ssize(table.items); ++row) {
    const std::vector<tdialog_item>& cells = table.items[static_cast<std::size_t>(row)].items;
    for (int column = 0; column < std::ssize(cells); ++column) {
      auto* cell = new QHBoxLayout;
      add(cells[static_cast<std::size_t>(column)], *cell, false);
      grid->addLayout(cell, row, column);
    }
  }
  grid->setColumnStretch(grid->columnCount(), 1);
}

bool tdialog_layout::has_updown(int id) const {
  auto steps = [&](auto& self, const tdialog_item& item) -> bool {
    if (item.kind == tdialog_item::tkind::control)
      return item.control.kind == tcontrol::updown && item.control.partner == id;
    return std::ranges::any_of(item.items, [&](const tdialog_item& inner) { return self(self, inner); });
  };
  return id != 0 && steps(steps, description_.content);
}

tlaid_out& tdialog_layout::make_part(const tcontrol_description& control) {
  tlaid_out part{.control = &control, .id = control.id, .widget = make_widget(control, has_updown(control.id))};
  if (has_caption_before(control)) {
    part.caption = new QLabel(to_qt(control.caption));
    part.caption->setTextFormat(Qt::PlainText);
    part.caption->setBuddy(part.widget);
  }
  if (control.unit_id != 0 || !control.unit.empty()) {
    part.unit = new QLabel(to_qt(control.unit));
    part.unit->setTextFormat(Qt::PlainText);
  }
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
  if (part.caption && stands_below_caption(control)) {
    auto* column = new QVBoxLayout;
    column->addWidget(part.caption);
    column->addWidget(part.widget);
    into.addLayout(column);
    return;
  }
  auto* line = new QHBoxLayout;
  if (part.caption) {
    line->addWidget(part.caption);
    if (leads) leading_.push_back(part.caption);
  }
  line->addWidget(part.widget);
  if (part.unit) line->addWidget(part.unit);
  if (part.pick) line->addWidget(part.pick);
  if (into.direction() == QBoxLayout::TopToBottom) close(*line);
  into.addLayout(line);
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
  const int em = characters(into_, 1), line = into_.fontMetrics().height();
  int caption = 0, unit = 0;
  for (const tlaid_out& part : parts_) {
    if (part.caption) fold(*part.caption, em * 32);
    if (part.unit) unit = std::max(unit, part.unit->sizeHint().width());
  }
  for (QLabel* label : leading_) caption = std::max(caption, label->sizeHint().width());
  for (QLabel* label : leading_) label->setMinimumWidth(caption);
  for (const tlaid_out& part : parts_) {
    if (part.unit) part.unit->setMinimumWidth(unit);
    if (part.pick) part.pick->setFixedWidth(line * 2);
    if (!part.control) continue;
    const tcontrol_description& control = *part.control;
    int width = em * (control.width > 0 ? control.width : number_width) + line;
    switch (control.kind) {
      case tcontrol::edit:
        if (control.lines > 1)
          part.widget->setMinimumSize(em * std::max(control.width, 40), line * control.lines + line);
        else part.widget->setFixedWidth(width);
        break;
      case tcontrol::combo:
      case tcontrol::editable_combo:
        part.widget->setMinimumWidth(width);
        break;
      case tcontrol::list:
        part.widget->setMinimumSize(em * std::max(control.width, 24), line * std::max(control.lines, 6) + line);
        break;
      case tcontrol::scroll_bar:
        part.widget->setMinimumWidth(em * 24);
        break;
      case tcontrol::label:
        fold(*static_cast<QLabel*>(part.widget), em * 70);
        if (control.width > 0) part.widget->setMinimumWidth(em * control.width);
        break;
      default:
        break;
    }
  }
  int button = em * 12;
  for (QWidget* widget : bottom_) button = std::max(button, widget->sizeHint().width());
  for (QWidget* widget : bottom_) widget->setMinimumWidth(button);
}

}  // namespace kv
