#pragma once
// Scroll bars right of a window's content and below it, in the status bar's place. They end before the window.
#include "platform/gui/pixels.hpp"

#include <functional>
#include <memory>

namespace kv {

class twindow;

// An arrow moves by 1, a click beside the thumb by a tenth of the range.
class tscroll_bars {
 public:
  virtual ~tscroll_bars() = default;
  // Both run from 0 to `most`. The program isn't told of this.
  virtual void set(tscreen_point position, tscreen_point most) = 0;
};
std::unique_ptr<tscroll_bars> make_scroll_bars(twindow&, std::function<void(tscreen_point position)> moved);

}  // namespace kv
