#include "platform/gui/qt/windows/dialog_runner.hpp"

#include "platform/gui/application.hpp"
#include "platform/gui/qt/dialogs/dialog_panel.hpp"
#include "platform/gui/qt/windows/window.hpp"

#include <QEventLoop>
#include <QPointer>
#include <QScreen>

#include <algorithm>
#include <utility>

namespace kv {
namespace {

// In the middle of the window that it belongs to, or from its corner on when it is larger, and on the screen.
void place(QWidget& dialog) {
  dialog.adjustSize();
  const QWidget* parent = dialog.parentWidget();
  const QRect screen = dialog.screen()->availableGeometry();
  const QRect below = parent && parent->isVisible() ? parent->geometry() : screen;
  const QSize room = (below.size() - dialog.size()).expandedTo({0, 0});
  QPoint at = below.topLeft() + QPoint(room.width(), room.height()) / 2;
  at.setX(std::max(screen.left(), std::min(at.x(), screen.right() - dialog.width())));
  at.setY(std::max(screen.top(), std::min(at.y(), screen.bottom() - dialog.height())));
  dialog.move(at);
}

}  // namespace

int tqt_dialog_runner::run(twindow* parent, const tdialog_description& description, tdialog_program& program) {
  const tkeyboard_return keyboard;
  tqt_window window(dialog_parent(parent), {.caption = description.caption}, nullptr);
  tframe& frame = window.frame();
  frame.setWindowModality(Qt::ApplicationModal);
  auto* panel = new tdialog_panel(description, program, &window);
  frame.hold(panel);
  QEventLoop loop;
  panel->on_end = [&] { loop.quit(); };
  panel->open();
  if (!panel->dialog().result()) {
    if (!frame.testAttribute(Qt::WA_Moved)) place(frame);
    frame.show();
    keep_unminimised(frame);
    if (!scripts_.empty()) {
      post([panel = QPointer(panel), script = std::move(scripts_.front())] {
        if (!panel) return;
        script(panel->dialog());
        panel->dialog().click(2);
        panel->dialog().end(2);
      });
      scripts_.pop_front();
    }
    loop.exec();
  }
  return panel->dialog().result().value_or(2);
}

std::unique_ptr<twindow> make_dialog_window(const twindow_options& options, const tdialog_description& description,
                                            tdialog_program& program, twindow_program& window_program) {
  auto window = std::make_unique<tqt_window>(widget_of(options.parent), options, &window_program);
  if (options.caption.empty()) window->set_caption(description.caption);
  auto* panel = new tdialog_panel(description, program, window.get());
  window->frame().hold(panel);
  panel->open();
  place(window->frame());
  return window;
}

}  // namespace kv
