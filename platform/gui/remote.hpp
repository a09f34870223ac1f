#pragma once
// A program's windows as a script works them in the operator's place: through the real controls, without a display.
#include "platform/files/path.hpp"
#include "platform/gui/drawing_area.hpp"

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// --- time

// Whether something that post() was given has not begun yet.
bool work_waits();
// From now on the clock of new timers stands still ...
void hold_timers();
// ... but for this: it runs on to the next timer that is due within `left`, which is shortened by that. The answer is
// the timer's work; when there is none the time has passed.
std::function<void()> advance_to_next_timer(std::chrono::milliseconds& left);

// --- dialogs

class topen_dialog {
 public:
  virtual ~topen_dialog() = default;
  virtual std::string name() const = 0;  // "FILE" for the choice of a file, empty for a message box
  virtual bool modal() const = 0;
  virtual bool ended() const = 0;   // it has its result, and is about to go
  virtual tdialog* controls() = 0;  // of a file dialog those of its panel, if any
  virtual std::optional<tcontrol> kind_of(int id) const = 0;
  virtual bool save_picture(const tpath& png) = 0;

  // Of a file dialog: the name in its field, a name as if typed with a filter from 1 (0 = as it stands), and Cancel.
  virtual std::string file_name() const = 0;
  virtual void type_file(const tpath&, int filter) = 0;
  virtual void cancel_file() = 0;
};

// Follows the dialogs of the program while it lives. Popup menus and the toolkit's own boxes are closed at once.
class tdialog_watch {
 public:
  struct tlistener {
    std::function<void(topen_dialog&)> opened;
    std::function<void()> popup;
    std::function<void(std::string_view caption, std::string_view text)> box;
  };
  virtual ~tdialog_watch() = default;
  virtual std::vector<std::shared_ptr<topen_dialog>> open() const = 0;  // the newest last
};
std::unique_ptr<tdialog_watch> watch_dialogs(tdialog_watch::tlistener);

// To the control that has the keyboard in a window that is a dialog, key by key; "\r" is Enter, "\t" the tab key.
void type_keys(twindow&, std::string_view keys);

// --- a window with bars

struct tseen_item {
  int command = 0;
  std::string text;  // as it is read
  bool enabled = false, checked = false;
};
std::vector<tseen_item> seen_menu_items(twindow&);
std::string seen_caption(twindow&);
std::vector<std::string> seen_status(twindow&);
bool clipboard_has_picture();

// In the pixels of a plain display.
void resize_content(twindow&, tpixels);
// To the drawing area.
void send_mouse(twindow&, const tmouse&);
// These answer false when there is no such thing. A key is "enter", "escape" or a shortcut; a grey tab stays unchosen.
bool send_key(twindow&, std::string_view name);
bool choose_tab(twindow&, int position);
bool save_content_picture(twindow&, const tpath& png);
bool save_menu_picture(twindow&, int position, const tpath& png);

}  // namespace kv
