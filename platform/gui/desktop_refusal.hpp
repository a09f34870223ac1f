#pragma once
// What the desktop shall not do by itself.
#include <string>
#include <string_view>

namespace kv {

enum class tdesktop_act {
  screen_saver,  // meanwhile GNOME and KDE don't put the computer to sleep, either
  log_out        // GNOME still does it, but first names the program and the reason
};

// While one lives the desktop refrains from it, where it lets programs ask for that.
class tdesktop_refusal {
 public:
  tdesktop_refusal(tdesktop_act, std::string_view reason);
  ~tdesktop_refusal();
  tdesktop_refusal(const tdesktop_refusal&) = delete;
  tdesktop_refusal& operator=(const tdesktop_refusal&) = delete;

 private:
  std::string connection_;
};

}  // namespace kv
