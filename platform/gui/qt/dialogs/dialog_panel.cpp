#include "platform/gui/qt/dialogs/dialog_panel.hpp"

#include "platform/gui/clipboard.hpp"
#include "platform/gui/qt/desktop/loop.hpp"
#include "platform/gui/qt/dialogs/controls.hpp"
#include "platform/gui/qt/painting/pictures.hpp"
#include "platform/gui/qt/painting/text.hpp"
#include "platform/gui/window.hpp"

#include <QButtonGroup>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPointer>
#include <QScopedValueRollback>
#include <QSignalBlocker>
#include <QSlider>

#include <algorithm>

namespace kv {

namespace {

// In a combo that takes no typing, "#RRGGBB" is shown as that colour.
void insert_combo_entry(QComboBox& combo, int entry, const QString& text) {
  const bool names_colour = !combo.isEditable() && text.size() == 7 && text.startsWith('#');
  const QColor colour = names_colour ? QColor(text) : QColor();
  if (!colour.isValid()) return combo.insertItem(entry, text);
  const int height = combo.fontMetrics().height() * 3 / 4;
  QPixmap patch(5 * height, height);
  patch.fill(colour);
  QPainter(&patch).drawRect(patch.rect().adjusted(0, 0, -1, -1));
  combo.setIconSize(patch.size());
  QIcon icon(patch);
  icon.addPixmap(patch, QIcon::Selected);  // else the toolkit tints it
  combo.insertItem(entry, icon, {});
}

}  // namespace

tdialog_panel::tdialog_panel(const tdialog_description& description, tdialog_program& program, twindow* window)
    : program_(program), window_(window), description_(description), layout_(*this, description_) {
  for (const tlaid_out& part : layout_.parts()) {
    widgets_.emplace(part.id, part.widget);
    if (part.caption) widgets_.emplace(part.control->caption_id, part.caption);
    if (part.unit) widgets_.emplace(part.control->unit_id, part.unit);
    if (part.pick) widgets_.emplace(part.control->pick_id, part.pick);
  }
  widgets_.erase(0);
  for (const auto& [id, named] : widgets_) named->setObjectName(QString::number(id));
  dialog_ = make_viewed_dialog(description_, program, *this);
  for (const tlaid_out& part : layout_.parts())
    if (part.control) listen(part);
  if (auto* button = widget_as<QPushButton>(default_button())) button->setDefault(true);
}

void tdialog_panel::open() {
  dialog_->open();
  open_ = true;
  show_all();
  layout_.align();
  focus_changed();
  select_text(dialog_->focused());
}

QWidget* tdialog_panel::widget(int id) const {
  auto found = widgets_.find(id);
  return found == widgets_.end() ? nullptr : found->second;
}

int tdialog_panel::default_button() const {
  auto chosen = std::ranges::find_if(
      layout_.parts(), [](const tlaid_out& part) { return part.control && part.control->default_button; });
  return chosen == layout_.parts().end() ? 1 : chosen->id;
}

// What the operator does.

void tdialog_panel::listen(const tlaid_out& part) {
  const int id = part.id;
  part.widget->installEventFilter(this);
  if (auto* line = edited_line(part.widget))
    connect(line, &QLineEdit::textEdited, this, [this, id](const QString& text) { dialog_->type(id, from_qt(text)); });
  if (auto* edit = qobject_cast<QPlainTextEdit*>(part.widget))
    connect(edit, &QPlainTextEdit::textChanged, this,
            [this, id, edit] { dialog_->type(id, from_qt(widget_text(edit))); });
  if (auto* bar = qobject_cast<QSlider*>(part.widget))
    connect(bar, &QSlider::valueChanged, this, [this, id](int position) { dialog_->choose(id, position); });
  if (auto* stepped = dynamic_cast<tstepped_edit*>(part.widget))
    stepped->stepped = [this, updown = updown_of(description_.content, id)](int steps) {
      dialog_->choose(updown, dialog_->position(updown) + steps);
    };
  if (auto* area = dynamic_cast<tdrawn_area*>(part.widget)) {
    area->clicked = [this, id] { dialog_->click(id); };
    area->draw = [this, id](tcanvas& canvas) { program_.draw(*dialog_, id, canvas); };
  }
  listen_to_buttons(part);
  listen_to_entries(part);
}

void tdialog_panel::listen_to_buttons(const tlaid_out& part) {
  if (part.pick)
    connect(part.pick, &QPushButton::clicked, this, [this, id = part.control->pick_id] { dialog_->click(id); });
  auto* button = qobject_cast<QAbstractButton*>(part.widget);
  if (!button) return;
  button->setCheckable(part.control->kind != tcontrol::button);
  set_widget_checked(button, dialog_->checked(part.id));
  connect(button, &QAbstractButton::clicked, this, [this, id = part.id] { dialog_->click(id); });
  if (part.control->kind != tcontrol::radio) return;
  QButtonGroup*& choice = choices_[part.control->choice];
  if (!choice) choice = new QButtonGroup(this);
  choice->addButton(button);
}

void tdialog_panel::listen_to_entries(const tlaid_out& part) {
  const int id = part.id;
  auto* combo = qobject_cast<QComboBox*>(part.widget);
  auto* list = qobject_cast<QListWidget*>(part.widget);
  if (!combo && !list) return;
  for (int entry = 0; entry < dialog_->count(id); ++entry) entry_added(id, entry);
  if (combo) {
    connect(combo, &QComboBox::activated, this, [this, id](int entry) { dialog_->choose(id, entry); });
  } else {
    connect(list, &QListWidget::itemSelectionChanged, this, [this, id] { report_selection(id); });
    connect(list, &QListWidget::itemPressed, this, [this, id] { report_selection(id); });
    connect(list, &QListWidget::itemDoubleClicked, this, [this, id] { dialog_->double_click(id); });
  }
}

void tdialog_panel::report_selection(int id) {
  auto* list = widget_as<QListWidget>(id);
  const QModelIndexList now = list->selectionModel()->selectedIndexes();
  if (now.size() == 1 && now.front().row() == list->currentRow()) return dialog_->choose(id, list->currentRow());
  std::vector<int> changed;
  for (int entry = 0; entry < list->count(); ++entry)
    if (list->item(entry)->isSelected() != dialog_->entry_selected(id, entry)) changed.push_back(entry);
  if (changed.empty()) return;
  // The program hears of all of them at once.
  auto last = std::ranges::find(changed, list->currentRow());
  if (last != changed.end()) std::rotate(last, last + 1, changed.end());
  for (std::size_t i = 0; i + 1 < changed.size(); ++i)
    dialog_->select_entry(id, changed[i], !dialog_->entry_selected(id, changed[i]));
  dialog_->choose_also(id, changed.back());
}

bool tdialog_panel::eventFilter(QObject* target, QEvent* event) {
  if (event->type() != QEvent::FocusIn || showing_ || !open_) return false;
  for (const auto& [id, shown] : widgets_) {
    if (shown != target) continue;
    tell_program([panel = QPointer(this), turned_to = id] {
      // The desktop may still activate a window that has been given up, whose program is gone.
      if (panel && panel->isVisible() && !panel->dialog_->result()) panel->dialog_->focus(turned_to);
    });
    break;
  }
  return false;
}

void tdialog_panel::keyPressEvent(QKeyEvent* event) {
  if (!window_) return QWidget::keyPressEvent(event);  // a part of somebody else's window
  switch (event->key()) {
    case Qt::Key_Enter:
    case Qt::Key_Return:
      if (auto* button = qobject_cast<QPushButton*>(focusWidget())) return button->click();
      return press_default_button();
    case Qt::Key_Escape:
      return dialog_->click(2);
    default:
      QWidget::keyPressEvent(event);
  }
}

// When the dialog stays open, the keyboard stays where it was.
void tdialog_panel::press_default_button() {
  const QPointer here(this);
  const int turned_to = dialog_->focused(), button = default_button();
  dialog_->click(button);
  if (here && !dialog_->result() && dialog_->focused() == button) dialog_->focus(turned_to);
}

void tdialog_panel::changeEvent(QEvent* event) {
  if (event->type() == QEvent::FontChange || event->type() == QEvent::StyleChange) align_soon();
  QWidget::changeEvent(event);
}

void tdialog_panel::align_soon() {
  if (!open_ || std::exchange(aligning_, true)) return;
  QMetaObject::invokeMethod(
      this,
      [this] {
        aligning_ = false;
        layout_.align();
      },
      Qt::QueuedConnection);
}

// What the dialog shows.

void tdialog_panel::show_all() {
  QScopedValueRollback showing(showing_, true);
  auto show = [this](QWidget* widget, int id) {
    if (!widget || id == 0) return;
    widget->setVisible(dialog_->visible(id));
    widget->setEnabled(dialog_->enabled(id));
  };
  for (const tlaid_out& part : layout_.parts()) {
    show(part.widget, part.id);
    if (!part.control) continue;
    auto own = [&](int id) { return id != 0 ? id : part.id; };
    show(part.caption, own(part.control->caption_id));
    show(part.unit, own(part.control->unit_id));
    show(part.pick, part.control->pick_id);
  }
}

void tdialog_panel::usable_changed() {
  if (open_) show_all();
}

void tdialog_panel::caption_changed() {
  if (window_) window_->set_caption(dialog_->caption());
}

void tdialog_panel::text_changed(int id) {
  QWidget* shown = widget(id);
  if (!shown) return;
  set_widget_text(shown, to_qt(dialog_->text(id)));
  if (qobject_cast<QLabel*>(shown) && shown->sizeHint().width() > shown->width()) align_soon();
}

void tdialog_panel::check_changed(int id) {
  if (QWidget* shown = widget(id)) set_widget_checked(shown, dialog_->checked(id));
}

void tdialog_panel::entry_added(int id, int entry) {
  if (!dialog_) return;
  const QString text = to_qt(dialog_->entry_text(id, entry));
  if (auto* list = widget_as<QListWidget>(id)) list->insertItem(entry, text);
  if (auto* combo = widget_as<QComboBox>(id)) {
    QSignalBlocker quiet(combo);
    insert_combo_entry(*combo, entry, text);
    show_choice(id);
  }
}

void tdialog_panel::entry_removed(int id, int entry) {
  QSignalBlocker quiet(widget(id));
  if (auto* list = widget_as<QListWidget>(id)) delete list->takeItem(entry);
  if (auto* combo = widget_as<QComboBox>(id)) combo->removeItem(entry);
  show_choice(id);
}

void tdialog_panel::entries_cleared(int id) {
  QSignalBlocker quiet(widget(id));
  if (auto* list = widget_as<QListWidget>(id)) list->clear();
  if (auto* combo = widget_as<QComboBox>(id)) combo->clear();
}

// The toolkit chooses a neighbour when entries come and go.
void tdialog_panel::show_choice(int id) {
  const int selected = dialog_->selected(id);
  QSignalBlocker quiet(widget(id));
  if (auto* list = widget_as<QListWidget>(id)) {
    for (const QModelIndex& index : list->selectionModel()->selectedIndexes())
      if (!dialog_->entry_selected(id, index.row())) list->item(index.row())->setSelected(false);
    if (selected >= 0) list->setCurrentRow(selected, QItemSelectionModel::Select);
  }
  if (auto* combo = widget_as<QComboBox>(id)) {
    combo->setCurrentIndex(selected);
    if (combo->isEditable()) set_widget_text(combo, to_qt(dialog_->text(id)));
  }
}

void tdialog_panel::selection_changed(int id) { show_choice(id); }

void tdialog_panel::entry_selection_changed(int id, int entry) {
  auto* list = widget_as<QListWidget>(id);
  if (!list) return;
  QSignalBlocker quiet(list);
  list->item(entry)->setSelected(dialog_->entry_selected(id, entry));
}

void tdialog_panel::position_changed(int id) {
  auto* bar = widget_as<QSlider>(id);
  if (!bar) return;
  QSignalBlocker quiet(bar);
  bar->setValue(dialog_->position(id));
}

void tdialog_panel::focus_changed() {
  QWidget* shown = widget(dialog_->focused());
  if (open_ && shown && !shown->hasFocus()) shown->setFocus(Qt::TabFocusReason);
}

void tdialog_panel::ended() {
  if (on_end) on_end();
}

void tdialog_panel::select_text(int id) {
  if (QLineEdit* line = edited_line(widget(id))) line->selectAll();
  if (auto* edit = widget_as<QPlainTextEdit>(id)) edit->selectAll();
}

int tdialog_panel::top_entry(int id, int set_last) const {
  auto* list = widget_as<QListWidget>(id);
  return list && list->isVisible() ? std::max(0, list->indexAt(QPoint(1, 1)).row()) : set_last;
}

void tdialog_panel::set_top_entry(int id, int entry) {
  if (auto* list = widget_as<QListWidget>(id)) list->scrollToItem(list->item(entry), QListWidget::PositionAtTop);
}

void tdialog_panel::set_picture(int id, std::string_view name) {
  if (auto* label = widget_as<QLabel>(id)) label->setPixmap(picture_for(*label, name));
  if (auto* button = widget_as<QPushButton>(id)) button->setIcon(find_picture(name));
}

void tdialog_panel::draw(int id) {
  if (QWidget* shown = widget(id)) shown->update();
}

std::string tdialog_panel::clipboard() const { return clipboard_text(); }

}  // namespace kv
