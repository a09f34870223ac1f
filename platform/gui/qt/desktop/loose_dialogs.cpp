#include "platform/gui/qt/desktop/loose_dialogs.hpp"

#include <QEvent>
#include <QGuiApplication>
#include <QWindow>

namespace kv {

bool desktop_fastens_dialogs() {
  return QGuiApplication::platformName() == "xcb" && qgetenv("XDG_CURRENT_DESKTOP").contains("GNOME");
}

// The event comes before the desktop hears of the window.
bool tloose_dialogs::eventFilter(QObject* target, QEvent* event) {
  auto* window = event->type() == QEvent::Show ? qobject_cast<QWindow*>(target) : nullptr;
  if (window && window->isModal() && window->transientParent())
    window->setFlags((window->flags() & ~Qt::WindowType_Mask) | Qt::Tool);
  return false;
}

}  // namespace kv
