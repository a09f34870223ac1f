#pragma once
// Messages between the windows of one user's programs. A window is found by the name of its class.
#include "platform/files/path.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace kv {

bool window_exists(std::string_view window_class);

// To any window of the class; false when there is none.
bool bring_to_front(std::string_view window_class);
bool open_in_window(std::string_view window_class, const tpath& file);

// To the window that a process has or will have: the text waits for it, also when the sender ends. False when the
// process has ended or the text could not be stored. Of several texts that wait the last one counts.
bool hand_text(int process, std::string_view window_class, std::string_view text);

struct twindow_message {
  enum tkind { come_to_front, open_file, take_text } kind;
  std::string text;  // the text, or the native path of the file
};

// What makes a window reachable while this object lives.
class twindow_address {
 public:
  explicit twindow_address(std::string_view window_class);
  ~twindow_address();
  twindow_address(const twindow_address&) = delete;
  twindow_address& operator=(const twindow_address&) = delete;

  // Readable when a message has come; -1 when the window can't be reached.
  int descriptor() const { return socket_; }
  // The next message that has come, if any.
  std::optional<twindow_message> next();

 private:
  int socket_ = -1;
  tpath place_, text_place_;
};

}  // namespace kv
