#include "platform/gui/qt/windows/window.hpp"

#include "platform/gui/application.hpp"
#include "platform/gui/qt/desktop/loop.hpp"
#include "platform/gui/qt/dialogs/dialog_panel.hpp"
#include "platform/gui/qt/painting/pictures.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QApplication>
#include <QCloseEvent>
#include <QDialog>
#include <QPointer>
#include <QScreen>
#include <QSocketNotifier>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {
namespace {

tpixels device_pixels(const QWidget& widget) {
  double scale = widget.devicePixelRatioF();
  return {static_cast<int>(std::lround(widget.width() * scale)),
          static_cast<int>(std::lround(widget.height() * scale))};
}

QWidgetList windows_of(const QWidget& window) {
  QWidgetList own;
  for (QObject* child : window.children())
    if (auto* widget = qobject_cast<QWidget*>(child); widget && widget->isWindow()) own += widget;
  return own;
}

bool on_wayland() { return QGuiApplication::platformName().startsWith("wayland"); }

// On Wayland only the program that has the keyboard can raise a window. The toolkit's own dialogs end when they are
// hidden.
bool must_open_again() {
  const QWidgetList all = QApplication::topLevelWidgets();
  return on_wayland() && !QApplication::activeWindow() && std::ranges::none_of(all, [](QWidget* window) {
           return qobject_cast<QDialog*>(window) && window->isVisible();
         });
}

// A window that opens is in front, and has the keyboard. Those that belong to it follow when it is on the screen; else
// they would stay behind, or get no keys.
void open_again(QWidget& window) {
  window.hide();
  window.show();
  for (QWidget* own : windows_of(window))
    QTimer::singleShot(200, own, [own] {
      if (own->isVisible()) open_again(*own);
    });
}

}  // namespace

QWidget* widget_of(twindow* window) {
  auto* known = dynamic_cast<tqt_window*>(window);
  return known ? &known->frame() : nullptr;
}

QWidget* dialog_parent(twindow* window) {
  QWidget* open = QApplication::activeModalWidget();
  return open ? open : widget_of(window);
}

void keep_unminimised(QWidget& dialog) {
  if (!on_wayland() || !dialog.parentWidget()) return;
  QObject::connect(
      dialog.windowHandle(), &QWindow::windowStateChanged, &dialog,
      [&dialog](Qt::WindowState state) {
        if (state == Qt::WindowMinimized && dialog.isVisible()) open_again(dialog);
      },
      Qt::QueuedConnection);
}

tkeyboard_return::tkeyboard_return() : window_(QApplication::activeWindow()) {}
tkeyboard_return::~tkeyboard_return() {
  if (window_ && window_->isVisible()) window_->activateWindow();
}

tframe::tframe(QWidget* parent, twindow_program* program)
    : QWidget(parent, program && !parent ? Qt::Window : Qt::Dialog),
      program_(program),
      keeps_running_(program && !parent) {
  if (keeps_running_) window_opened();
}

tframe::~tframe() { forget(); }

void tframe::hold(tdialog_panel* panel) {
  panel_ = panel;
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(panel);
  panel->on_end = [this] { finish(); };
}

void tframe::tell(std::function<void(twindow_program&)> call) {
  tell_program([frame = QPointer(this), call = std::move(call)] {
    if (frame && frame->program_) call(*frame->program_);
  });
}

void tframe::be_known_as(std::string_view window_class) {
  address_ = std::make_unique<twindow_address>(window_class);
  if (address_->descriptor() < 0) return;
  notifier_ = new QSocketNotifier(address_->descriptor(), QSocketNotifier::Read, this);
  connect(notifier_, &QSocketNotifier::activated, this, [this] { hear_others(); });
}

void tframe::hear_others() {
  while (auto message = address_ ? address_->next() : std::nullopt) {
    if (message->kind == twindow_message::come_to_front) {
      bring_to_front();
      continue;
    }
    tell([message = std::move(*message)](twindow_program& program) {
      if (message.kind == twindow_message::open_file) program.open_file(tpath(message.text));
      if (message.kind == twindow_message::take_text) program.take_text(message.text);
    });
  }
}

void tframe::bring_to_front() {
  setWindowState(windowState() & ~Qt::WindowMinimized);
  if (must_open_again()) return open_again(*this);
  show();
  raise();
  activateWindow();
}

void tframe::forget() {
  if (notifier_) notifier_->setEnabled(false);
  address_.reset();
  if (std::exchange(keeps_running_, false)) window_closed();
}

void tframe::request_close() {
  QPointer here(this);
  if (program_ && !program_->can_close()) return;
  if (!here) return;
  panel_ ? panel_->dialog().click(2) : finish();
}

void tframe::finish() {
  hide();
  tell([](twindow_program& program) { program.closed(); });
  forget();
}

void tframe::let_go() {
  program_ = nullptr;
  hide();
  forget();
  // What belongs to this window may still be open, even wait for an answer.
  for (QWidget* window : windows_of(*this)) {
    bool shown = window->isVisible();
    window->setParent(nullptr, window->windowFlags());
    window->setVisible(shown);
  }
  deleteLater();
}

void tframe::closeEvent(QCloseEvent* event) {
  event->ignore();
  tell_program([frame = QPointer(this)] {
    if (frame) frame->request_close();
  });
}

void tframe::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  tell([size = device_pixels(*this)](twindow_program& program) { program.resized(size); });
}

void tframe::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  if (event->type() != QEvent::ActivationChange) return;
  // On Wayland a click on its title gives a window the keyboard, though it takes no keys beside a modal dialog.
  QWidget* modal = QApplication::activeModalWidget();
  if (modal && modal != this && isActiveWindow())
    QMetaObject::invokeMethod(modal, &QWidget::activateWindow, Qt::QueuedConnection);
  tell([active = isActiveWindow()](twindow_program& program) { program.focused(active); });
}

tqt_window::tqt_window(QWidget* parent, const twindow_options& options, twindow_program* program)
    : frame_(new tframe(parent, program)) {
  set_caption(options.caption);
  set_icon(options.icon);
  if (!options.window_class.empty()) frame_->be_known_as(options.window_class);
}

tqt_window::~tqt_window() {
  tframe* parent = dynamic_cast<tframe*>(frame_->parentWidget());
  frame_->let_go();
  if (parent && parent->program()) parent->program()->child_destroyed(*this);
}

void tqt_window::set_caption(std::string_view caption) { frame_->setWindowTitle(to_qt(caption)); }

void tqt_window::set_icon(std::string_view picture) {
  if (QIcon icon = find_picture(picture); !icon.isNull()) frame_->setWindowIcon(icon);
}

tpixels tqt_window::size() const { return device_pixels(*frame_); }

void tqt_window::resize(tpixels size) {
  double scale = frame_->devicePixelRatioF();
  frame_->resize(static_cast<int>(std::lround(size.width / scale)), static_cast<int>(std::lround(size.height / scale)));
}

void tqt_window::centre(double part_of_screen) {
  QRect screen = frame_->screen()->geometry();
  QRect area(0, 0, static_cast<int>(screen.width() * part_of_screen),
             static_cast<int>(screen.height() * part_of_screen));
  // Its buttons get narrower only where the screen has no room for them.
  const int wide = frame_->sizeHint().width();
  area.setWidth(std::max(area.width(), wide <= screen.width() ? wide : frame_->minimumSizeHint().width()));
  area.moveCenter(screen.center());
  frame_->setGeometry(area);
}

void tqt_window::show() { frame_->show(); }
void tqt_window::hide() { frame_->hide(); }
void tqt_window::minimise() { frame_->showMinimized(); }
void tqt_window::restore() { frame_->setWindowState(frame_->windowState() & ~Qt::WindowMinimized); }

void tqt_window::bring_to_front() { frame_->bring_to_front(); }

// The widget's own setWindowFlag would hide the window, and the desktop would show it again somewhere else.
void tqt_window::keep_on_top(bool on) {
  frame_->overrideWindowFlags(frame_->windowFlags().setFlag(Qt::WindowStaysOnTopHint, on));
  if (QWindow* shown = frame_->windowHandle()) shown->setFlag(Qt::WindowStaysOnTopHint, on);
}

void tqt_window::focus() {
  frame_->activateWindow();
  frame_->setFocus();
}

void tqt_window::repaint() { frame_->update(); }
void tqt_window::close() { frame_->request_close(); }

tdialog* tqt_window::dialog() { return frame_->panel() ? &frame_->panel()->dialog() : nullptr; }

bool tqt_window::save_picture(const std::string& png_path) {
  return frame_->grab().save(QString::fromLocal8Bit(png_path.c_str()), "PNG");
}

void tqt_window::post_command(int command, std::intptr_t parameter) {
  post([frame = QPointer(frame_), command, parameter] {
    if (frame && frame->program()) frame->program()->command(command, parameter);
  });
}

std::intptr_t tqt_window::send_command(int command, std::intptr_t parameter) {
  return frame_->program() ? frame_->program()->command(command, parameter) : 0;
}

std::unique_ptr<twindow> make_window(const twindow_options& options, twindow_program& program) {
  return std::make_unique<tqt_window>(widget_of(options.parent), options, &program);
}

}  // namespace kv
