#include "platform/gui/qt/desktop/wheel.hpp"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QFocusEvent>
#include <QSlider>

namespace kv {
namespace {

constexpr char reached[] = "reached";

// A window that opens or comes to the front gives one of its controls the keyboard by itself.
bool is_reached(const QFocusEvent& event) {
  return event.reason() != Qt::ActiveWindowFocusReason && event.reason() != Qt::PopupFocusReason;
}

bool takes_wheel(const QWidget& widget) {
  const bool changes = qobject_cast<const QComboBox*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget) ||
                       qobject_cast<const QSlider*>(&widget);
  return !changes || (widget.hasFocus() && widget.property(reached).toBool());
}

}  // namespace

bool tcalm_wheel::eventFilter(QObject* target, QEvent* event) {
  auto* widget = qobject_cast<QWidget*>(target);
  if (!widget) return false;
  switch (event->type()) {
    case QEvent::Polish:
      if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
      return false;
    case QEvent::FocusIn:
      if (!is_reached(static_cast<QFocusEvent&>(*event))) return false;
      [[fallthrough]];
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
      // The text in a field has the keyboard through the field.
      if (widget->hasFocus()) QApplication::focusWidget()->setProperty(reached, true);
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
