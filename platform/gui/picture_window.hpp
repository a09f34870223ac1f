#pragma once
// A picture without a frame, in the middle of the screen and above all other windows.
#include "platform/base/bitmap.hpp"

#include <functional>
#include <memory>

namespace kv {

class tpicture_window {
 public:
  virtual ~tpicture_window() = default;
  virtual double display_scale() const = 0;  // device pixels for one of a plain display
  // The picture has `scale` pixels for one of a plain display. It is on the screen afterwards.
  virtual void show(const tbitmap& picture, double scale) = 0;
  virtual void hide() = 0;
  virtual void bring_to_front() = 0;  // for desktops that keep nothing on top
};
std::unique_ptr<tpicture_window> make_picture_window(std::function<void()> on_click);

}  // namespace kv
