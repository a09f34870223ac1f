#pragma once
// A top window on the screen, and the program's hold on it. The first lives on to the end of the running event when the
// program lets go.
#include "platform/base/peers.hpp"
#include "platform/gui/window.hpp"

#include <QPointer>
#include <QWidget>

#include <functional>

class QSocketNotifier;

namespace kv {

class tdialog_panel;

class tframe : public QWidget {
 public:
  // Without a program the window is a modal dialog's.
  tframe(QWidget* parent, twindow_program*);
  ~tframe() override;

  // Puts a dialog into the window.
  void hold(tdialog_panel*);
  // Asks the program; a dialog then acts as if its button 2 had been clicked.
  void request_close();
  // Hides the window and tells the program.
  void finish();
  // Lets other programs find the window by its class.
  void be_known_as(std::string_view window_class);
  void bring_to_front();
  // The program is told no more.
  void let_go();

  twindow_program* program() const { return program_; }
  tdialog_panel* panel() const { return panel_; }

 protected:
  void closeEvent(QCloseEvent*) override;
  void resizeEvent(QResizeEvent*) override;
  void changeEvent(QEvent*) override;

 private:
  void tell(std::function<void(twindow_program&)>);
  void hear_others();
  void forget();

  twindow_program* program_;
  tdialog_panel* panel_ = nullptr;
  std::unique_ptr<twindow_address> address_;
  QSocketNotifier* notifier_ = nullptr;
  bool keeps_running_;  // the application goes on while such a window is open
};

class tqt_window : public twindow {
 public:
  tqt_window(QWidget* parent, const twindow_options&, twindow_program*);
  ~tqt_window() override;
  tqt_window(const tqt_window&) = delete;
  tqt_window& operator=(const tqt_window&) = delete;

  tframe& frame() const { return *frame_; }

  void set_caption(std::string_view caption) override;
  void set_icon(std::string_view picture) override;
  tpixels size() const override;
  void resize(tpixels) override;
  void centre(double part_of_screen) override;
  void show() override;
  void hide() override;
  void minimise() override;
  void restore() override;
  void bring_to_front() override;
  void keep_on_top(bool) override;
  void focus() override;
  void repaint() override;
  void close() override;
  tdialog* dialog() override;
  bool save_picture(const std::string& png_path) override;
  void post_command(int command, std::intptr_t parameter) override;
  std::intptr_t send_command(int command, std::intptr_t parameter) override;

 private:
  tframe* frame_;
};

// On Wayland, GNOME would let an open modal dialog be minimised alone, and the program would seem dead.
void keep_unminimised(QWidget& dialog);

// Stands before a modal dialog. The desktop gives the keyboard to the window that a closed dialog belongs to, or to
// none when that closes, too; here the window that had it gets it back.
class tkeyboard_return {
 public:
  tkeyboard_return();
  ~tkeyboard_return();
  tkeyboard_return(const tkeyboard_return&) = delete;
  tkeyboard_return& operator=(const tkeyboard_return&) = delete;

 private:
  QPointer<QWidget> window_;
};

QWidget* widget_of(twindow*);
// Where a modal dialog belongs: to the one that is open already, else to the window.
QWidget* dialog_parent(twindow*);

}  // namespace kv
