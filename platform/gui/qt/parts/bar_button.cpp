#include "platform/gui/qt/parts/bar_button.hpp"

#include <QMouseEvent>
#include <QToolTip>

#include <chrono>

namespace kv {

tqt_bar_button::tqt_bar_button() {
  setMouseTracking(true);
  resting_.setSingleShot(true);
  resting_.setTimerType(Qt::PreciseTimer);
  resting_.setInterval(std::chrono::milliseconds(800));
  connect(&resting_, &QTimer::timeout, this, [this] { QToolTip::showText(mouse_, toolTip(), this); });
}

// Here, since a grey button has its hint too, and no mouse handlers.
bool tqt_bar_button::event(QEvent* event) {
  switch (event->type()) {
    case QEvent::ToolTip:
      return true;
    case QEvent::MouseMove: {
      const auto& move = *static_cast<QMouseEvent*>(event);
      mouse_ = move.globalPosition().toPoint();
      QToolTip::hideText();
      if (move.buttons() == Qt::NoButton) resting_.start();
      break;
    }
    case QEvent::MouseButtonPress:
    case QEvent::Leave:
    case QEvent::Hide:
      resting_.stop();
      break;
    default:
      break;
  }
  return QToolButton::event(event);
}

void tqt_bar_button::mouseMoveEvent(QMouseEvent* event) {
  QToolButton::mouseMoveEvent(event);
  if (!(event->buttons() & Qt::LeftButton)) return;
  auto* below = qobject_cast<QToolButton*>(parentWidget()->childAt(mapToParent(event->position().toPoint())));
  slide_to(below && below != this && below->isEnabled() ? below : nullptr);
}

void tqt_bar_button::mouseReleaseEvent(QMouseEvent* event) {
  const QPointer<QToolButton> chosen = event->button() == Qt::LeftButton ? neighbour_ : nullptr;
  slide_to(nullptr);
  QToolButton::mouseReleaseEvent(event);
  if (chosen) chosen->click();
}

void tqt_bar_button::slide_to(QToolButton* neighbour) {
  if (neighbour_) neighbour_->setDown(false);
  neighbour_ = neighbour;
  if (neighbour_) neighbour_->setDown(true);
}

}  // namespace kv
