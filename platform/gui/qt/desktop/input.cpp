#include "platform/gui/application.hpp"
#include "platform/gui/qt/desktop/loop.hpp"

#include <QApplication>
#include <QPointer>
#include <QWheelEvent>

#include <algorithm>
#include <memory>
#include <vector>

namespace kv {
namespace {

bool looking = false;

// Puts aside what waits to be handled, and puts it back in its order.
class tlooker : public QObject {
 public:
  tlooker() {
    looking = true;
    QCoreApplication::instance()->installEventFilter(this);
  }
  ~tlooker() override {
    QCoreApplication::instance()->removeEventFilter(this);
    looking = false;
    for (twaiting& one : waiting_)
      if (one.receiver) QCoreApplication::postEvent(one.receiver, one.event.release());
  }

  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (!waits(*event)) return false;
    waiting_.push_back({receiver, std::unique_ptr<QEvent>(event->clone())});
    return true;
  }

  template <class TTest>
  bool any(TTest test) const {
    return std::ranges::any_of(waiting_, [&](const twaiting& one) { return test(*one.event); });
  }

 private:
  struct twaiting {
    QPointer<QObject> receiver;
    std::unique_ptr<QEvent> event;
  };

  static bool waits(const QEvent& event) {
    switch (event.type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonRelease:
      case QEvent::MouseButtonDblClick:
      case QEvent::MouseMove:
      case QEvent::Wheel:
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
      case QEvent::Shortcut:
      case QEvent::ContextMenu:
      case QEvent::InputMethod:
      case QEvent::Close:
      case QEvent::Drop:
        return true;
      default:
        return event.type() > QEvent::User;  // work that was posted
    }
  }

  std::vector<twaiting> waiting_;
};

}  // namespace

void tell_program(std::function<void()> call) { looking ? post(std::move(call)) : call(); }

bool input_pending() {
  tlooker looker;
  QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers | QEventLoop::X11ExcludeTimers);
  return looker.any([](const QEvent& event) {
    return event.type() == QEvent::Wheel ||
           (event.type() == QEvent::MouseMove &&
            static_cast<const QMouseEvent&>(event).modifiers().testFlag(Qt::ControlModifier));
  });
}

}  // namespace kv
