#pragma once
// The desktop's screen saver.
#include <string>
#include <string_view>

namespace kv {

// While one lives the screen saver doesn't start, on desktops that let programs ask for that.
class tscreen_saver_refusal {
 public:
  explicit tscreen_saver_refusal(std::string_view reason);
  ~tscreen_saver_refusal();
  tscreen_saver_refusal(const tscreen_saver_refusal&) = delete;
  tscreen_saver_refusal& operator=(const tscreen_saver_refusal&) = delete;

 private:
  std::string connection_;
};

}  // namespace kv
