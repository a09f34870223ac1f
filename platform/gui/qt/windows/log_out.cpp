#include "platform/gui/qt/windows/log_out.hpp"

#include "platform/gui/application.hpp"
#include "platform/gui/qt/desktop/loose_dialogs.hpp"

#include <QApplication>
#include <QSessionManager>

namespace kv {
namespace {

// No program has two.
tframe* unsaved_window() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    auto* frame = dynamic_cast<tframe*>(window);
    if (frame && frame->program() && !frame->program()->unsaved().empty()) return frame;
  }
  return nullptr;
}

}  // namespace

tlog_out::tlog_out() {
  // The desktop would start the program again with "-session", as if that were the name of a file.
  connect(qApp, &QGuiApplication::saveStateRequest, this,
          [](QSessionManager& session) { session.setRestartHint(QSessionManager::RestartNever); });
  connect(qApp, &QGuiApplication::commitDataRequest, this, &tlog_out::ask);
  if (on_gnome()) startTimer(std::chrono::seconds(1));
}

void tlog_out::ask(QSessionManager& session) {
  if (!unsaved_window() || !session.allowsInteraction()) return;
  tframe* window = unsaved_window();  // it may have waited for other programs
  if (!window) return;
  window->bring_to_front();
  if (!modal_dialog_open() && window->program()->can_close()) window->finish();
  else session.cancel();
}

// GNOME asks no program on Wayland, and on X11 its own question hides theirs. It names those that have told it before.
void tlog_out::timerEvent(QTimerEvent*) {
  tframe* window = unsaved_window();
  if (!window) refusal_.reset();
  else if (!refusal_) refusal_.emplace(tdesktop_act::log_out, window->program()->unsaved());
}

}  // namespace kv
