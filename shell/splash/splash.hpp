#pragma once
// The pictures that greet the operator: "kelvo1", "kelvo2" ..., three seconds each, until there is no further one or he
// clicks. Each is a ".bmp" file in the program folder or one of the system's vector pictures.
#include "platform/gui/application.hpp"
#include "platform/gui/picture_window.hpp"

#include <memory>
#include <optional>

namespace kv {

// Made in main() before the main window; the first picture is on the screen then.
class tsplash {
 public:
  tsplash();
  ~tsplash();
  tsplash(const tsplash&) = delete;
  tsplash& operator=(const tsplash&) = delete;

  bool shown() const { return shown_; }
  void next_picture();
  void bring_to_front() { window_->bring_to_front(); }
  void close();

 private:
  std::unique_ptr<tpicture_window> window_;
  std::optional<ttimer> timer_;
  int next_number_ = 1;
  bool shown_ = false;
};

// Of this program, if it has one.
void close_splash();

}  // namespace kv
