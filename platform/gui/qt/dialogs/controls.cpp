#include "platform/gui/qt/dialogs/controls.hpp"

#include "platform/gui/qt/painting/canvas.hpp"
#include "platform/gui/qt/painting/pictures.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>
#include <QSlider>
#include <QTextBlock>

#include <algorithm>

namespace kv {
namespace {

// Leaves Enter to the dialog, also where the desktop presses buttons and opens lists with it, as GNOME.
template <class TWidget>
struct tleaves_enter : TWidget {
  using TWidget::TWidget;
  void keyPressEvent(QKeyEvent* event) override {
    const int key = event->key();
    key == Qt::Key_Return || key == Qt::Key_Enter ? event->ignore() : TWidget::keyPressEvent(event);
  }
};

// A button that leaves its state to the dialog.
template <class TButton>
struct tled : tleaves_enter<TButton> {
  using tleaves_enter<TButton>::tleaves_enter;
  void nextCheckState() override {}
};

// A double click takes a whole number or pair of coordinates, not just the digits beside a point.
struct tline_edit : QLineEdit {
  void mouseDoubleClickEvent(QMouseEvent* event) override {
    QLineEdit::mouseDoubleClickEvent(event);
    if (!text().contains(' ')) selectAll();
  }
};

// As large as the layout makes it at least.
template <class TWidget>
struct tmodest : TWidget {
  using TWidget::TWidget;
  QSize sizeHint() const override { return this->minimumSize(); }
};

QWidget* make_edit(const tcontrol_description& control, bool has_updown) {
  if (control.lines > 1) {
    auto* edit = new tmodest<QPlainTextEdit>;
    edit->setReadOnly(control.read_only);
    edit->setTabChangesFocus(true);
    if (control.read_only) edit->viewport()->setBackgroundRole(QPalette::Window);
    return edit;
  }
  if (has_updown) {
    auto* edit = new tstepped_edit;
    edit->setReadOnly(control.read_only);
    return edit;
  }
  auto* edit = new tline_edit;
  edit->setReadOnly(control.read_only);
  return edit;
}

QWidget* make_combo(bool editable) {
  auto* combo = editable ? new QComboBox : new tleaves_enter<QComboBox>;
  combo->setMaxVisibleItems(20);
  if (!editable) return combo;
  combo->setEditable(true);
  combo->setInsertPolicy(QComboBox::NoInsert);
  combo->setCompleter(nullptr);
  // Else a typed name would turn into an entry that differs in letter case.
  QObject::disconnect(combo->lineEdit(), SIGNAL(editingFinished()), combo, nullptr);
  return combo;
}

QWidget* make_list(const tcontrol_description& control) {
  auto* list = new tmodest<QListWidget>;
  list->setSelectionMode(control.multi_select ? QListWidget::ExtendedSelection : QListWidget::SingleSelection);
  list->setUniformItemSizes(true);
  return list;
}

QWidget* make_button(const tcontrol_description& control) {
  auto* button = new QPushButton(to_qt(control.caption));
  button->setIcon(find_picture(control.picture));
  return button;
}

QWidget* make_scroll_bar(const tcontrol_description& control) {
  auto* bar = new QSlider(Qt::Horizontal);
  bar->setRange(control.minimum, control.maximum);
  bar->setPageStep(control.page);
  return bar;
}

QWidget* make_picture(const tcontrol_description& control) {
  auto* label = new QLabel;
  label->setPixmap(picture_for(*label, control.picture));
  return label;
}

}  // namespace

void tdrawn_area::paintEvent(QPaintEvent*) {
  tqt_canvas canvas(*this);
  if (draw) draw(canvas);
}

QLabel* make_label(std::string_view text) {
  auto* label = new QLabel(to_qt(text));
  label->setTextFormat(Qt::PlainText);
  return label;
}

QWidget* make_widget(const tcontrol_description& control, bool has_updown) {
  switch (control.kind) {
    case tcontrol::label:
      return make_label(control.caption);
    case tcontrol::edit:
      return make_edit(control, has_updown);
    case tcontrol::check:
      return new tled<QCheckBox>(to_qt(control.caption));
    case tcontrol::radio:
      return new tled<QRadioButton>(to_qt(control.caption));
    case tcontrol::button:
      return make_button(control);
    case tcontrol::combo:
    case tcontrol::editable_combo:
      return make_combo(control.kind == tcontrol::editable_combo);
    case tcontrol::list:
      return make_list(control);
    case tcontrol::scroll_bar:
      return make_scroll_bar(control);
    case tcontrol::picture:
      return make_picture(control);
    case tcontrol::drawn:
    case tcontrol::updown:
      break;
  }
  return new tdrawn_area;
}

QLineEdit* edited_line(QWidget* widget) {
  if (auto* combo = qobject_cast<QComboBox*>(widget)) return combo->lineEdit();
  if (auto* stepped = dynamic_cast<tstepped_edit*>(widget)) return stepped->lineEdit();
  return qobject_cast<QLineEdit*>(widget);
}

QString widget_text(const QWidget* widget) {
  if (auto* line = edited_line(const_cast<QWidget*>(widget))) return line->text();
  if (auto* label = qobject_cast<const QLabel*>(widget)) return label->text();
  if (auto* button = qobject_cast<const QAbstractButton*>(widget)) return button->text();
  auto* edit = qobject_cast<const QPlainTextEdit*>(widget);
  if (!edit) return {};
  QStringList lines;
  for (QTextBlock line = edit->document()->begin(); line.isValid(); line = line.next()) lines += line.text();
  return lines.join("\r\n");
}

void set_widget_text(QWidget* widget, const QString& text) {
  if (widget_text(widget) == text) return;
  QSignalBlocker quiet(widget);
  if (auto* line = edited_line(widget)) {
    QSignalBlocker quiet_line(line);
    int cursor = line->cursorPosition();
    line->setText(text);
    line->setCursorPosition(std::min<int>(cursor, static_cast<int>(text.size())));
  } else if (auto* label = qobject_cast<QLabel*>(widget)) {
    label->setText(text);
  } else if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
    button->setText(text);
  } else if (auto* edit = qobject_cast<QPlainTextEdit*>(widget)) {
    int cursor = edit->textCursor().position();
    edit->setPlainText(text);
    QTextCursor back = edit->textCursor();
    back.setPosition(std::min(cursor, edit->document()->characterCount() - 1));
    edit->setTextCursor(back);
  }
}

void set_widget_checked(QWidget* widget, bool checked) {
  auto* button = qobject_cast<QAbstractButton*>(widget);
  if (!button) return;
  QButtonGroup* group = button->group();
  if (group && !checked) group->setExclusive(false);  // else the last one that is on stays on
  button->setChecked(checked);
  if (group) group->setExclusive(true);
}

}  // namespace kv
