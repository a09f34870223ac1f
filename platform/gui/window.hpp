#pragma once
// Top windows and their children.
#include "platform/dialogs/dialog.hpp"
#include "platform/files/path.hpp"
#include "platform/gui/pixels.hpp"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace kv {

// The program's side of a window.
class twindow_program {
 public:
  virtual ~twindow_program() = default;
  virtual std::intptr_t command(int /*command*/, std::intptr_t /*parameter*/) { return 0; }
  virtual bool can_close() { return true; }
  virtual void closed() {}
  // In the operator's words, that work would be lost with the program; empty = none would.
  virtual std::string unsaved() { return {}; }
  virtual void resized(tpixels) {}
  virtual void focused(bool /*has focus*/) {}
  virtual void child_destroyed(twindow&) {}
  // From other programs, which know the window by its class; they can bring it to the front, too.
  virtual void open_file(const tpath&) {}
  virtual void take_text(std::string_view) {}
};

// Sizes are device pixels of the area inside the frame.
class twindow : public tcommand_target {
 public:
  virtual void set_caption(std::string_view caption) = 0;
  virtual void set_icon(std::string_view picture) = 0;
  virtual tpixels size() const = 0;
  virtual void resize(tpixels) = 0;
  virtual void centre(double part_of_screen) = 0;  // 0.9 = nine tenths of the screen each way
  virtual void show() = 0;
  virtual void hide() = 0;
  virtual void minimise() = 0;
  virtual void restore() = 0;
  virtual void bring_to_front() = 0;
  virtual void keep_on_top(bool) = 0;
  virtual void focus() = 0;
  virtual void repaint() = 0;
  virtual void close() = 0;  // asks can_close
  // What it shows when it is a dialog; else none.
  virtual tdialog* dialog() = 0;
  // A picture of the window as it stands; false when it can't be written.
  virtual bool save_picture(const std::string& png_path) = 0;
};

struct twindow_options {
  std::string window_class;  // by which other programs find it; none = not to be found
  std::string caption;
  std::string icon;
  twindow* parent = nullptr;
  bool resizable = true;
};
std::unique_ptr<twindow> make_window(const twindow_options&, twindow_program&);

// A window that is a dialog by itself, as the companions' and post-processors' main windows are. It answers commands
// and other programs like any window.
std::unique_ptr<twindow> make_dialog_window(const twindow_options&, const tdialog_description&, tdialog_program&,
                                            twindow_program&);

}  // namespace kv
