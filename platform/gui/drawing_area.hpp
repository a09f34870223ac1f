#pragma once
// The part of a window that shows a drawing and takes the mouse. Places and sizes are device pixels.
#include "platform/base/bitmap.hpp"
#include "platform/gui/pixels.hpp"
#include "platform/gui/window.hpp"

#include <memory>
#include <string_view>
#include <vector>

namespace kv {

struct tmouse {
  enum class taction { left_down, middle_down, right_down, wheel, move };
  taction action = taction::move;
  tscreen_point at;
  int wheel = 0;  // 120 for a step away from the operator
  bool left = false, middle = false, right = false, ctrl = false, shift = false;  // held down
};

class tdrawing_area_program {
 public:
  virtual ~tdrawing_area_program() = default;
  // The picture is out of date: the size has changed, or repaint() was called. Nothing else is running.
  virtual void paint() = 0;
  // What the operator sees.
  virtual const tbitmap& picture() = 0;
  virtual void mouse(const tmouse&) {}
};

class tdrawing_area {
 public:
  virtual ~tdrawing_area() = default;
  virtual tpixels size() const = 0;
  virtual double display_scale() const = 0;  // device pixels for one of a plain display
  virtual void place(const tscreen_box& in_window) = 0;
  virtual void repaint() = 0;          // has the program paint soon, once for many calls
  virtual void picture_changed() = 0;  // the program's picture is shown soon
  // A line through these corners that inverts the picture below it and leaves it as it is; none takes it away.
  virtual void set_rubber_band(std::vector<tscreen_point> corners) = 0;
  virtual void set_background(tcolour) = 0;
  // By name: "wait", "arrow", "cross", or "cross" with a sign, such as "cross circle"; see cursors.cpp.
  virtual void set_cursor(std::string_view name) = 0;
  virtual void focus() = 0;
};
// Fills the window, or the room between its bars, until it is placed.
std::unique_ptr<tdrawing_area> make_drawing_area(twindow& window, tdrawing_area_program&);

}  // namespace kv
