#include "platform/gui/qt/desktop/wheel.hpp"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QFocusEvent>
#include <QSlider>

namespace kv {
namespace {

constexpr char reached[] = "reached";

bool is_tab(const QKeyEvent& event) { return event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab; }

bool takes_wheel(const QWidget& widget) {
  const bool changes = qobject_cast<const QComboBox*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget) ||
                       qobject_cast<const QSlider*>(&widget);
  return !changes || (widget.hasFocus() && widget.property(reached).toBool());
}

// The text in a field has the keyboard through the field.
void mark_reached(const QWidget& widget) {
  if (widget.hasFocus()) QApplication::focusWidget()->setProperty(reached, true);
}

}  // namespace

// A control also gets the keyboard from the program, when its window comes to the front, or when another turns grey.
bool tcalm_wheel::is_reached(Qt::FocusReason reason) const {
  return reason == Qt::ShortcutFocusReason || (tabbed_ && reason != Qt::ActiveWindowFocusReason);
}

bool tcalm_wheel::eventFilter(QObject* target, QEvent* event) {
  auto* widget = qobject_cast<QWidget*>(target);
  if (!widget) return false;
  switch (event->type()) {
    case QEvent::Polish:
      if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
      return false;
    case QEvent::FocusIn:
      if (is_reached(static_cast<QFocusEvent&>(*event).reason())) mark_reached(*widget);
      return false;
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
      tabbed_ = event->type() == QEvent::KeyPress && is_tab(static_cast<QKeyEvent&>(*event));
      mark_reached(*widget);
      return false;
    case QEvent::Wheel:
      if (takes_wheel(*widget)) return false;
      event->ignore();  // what stands around it may scroll
      return true;
    default:
      return false;
  }
}

}  // namespace kv
