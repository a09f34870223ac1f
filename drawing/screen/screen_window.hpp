#pragma once
// The drawing area of the main window: shows the drawing and its cursors, and hands the mouse on.
#include "drawing/display/graphics_device.hpp"
#include "drawing/display/lighting.hpp"
#include "platform/gui/drawing_area.hpp"

#include <functional>
#include <memory>
#include <string_view>

namespace kv {

class tscreen_window : public tscreen, private tdrawing_area_program {
 public:
  // The device, which draws here as long as both exist, has its OpenGL picture already.
  tscreen_window(twindow& main_window, tgraphics_device& device);
  ~tscreen_window() override;
  tscreen_window(const tscreen_window&) = delete;
  tscreen_window& operator=(const tscreen_window&) = delete;

  std::function<void(const tmouse&)> on_mouse;
  std::function<void()> on_painted;  // for what the main window shows on top of the drawing

  enum class tpaint_mode { drawing, nothing, lighting_preview };
  tpaint_mode paint_mode = tpaint_mode::drawing;
  tlighting lighting;
  std::int32_t marked_object = 0;  // by its id: its direction of travel is shown; 0 = none

  // As the operator has set them, for a plain display; on a finer one everything has more pixels.
  float pixels_per_mm_x = 3, pixels_per_mm_y = 3;

  tdrawing_area& area() { return *area_; }

  // Cursors have the numbers 101 to 139; see the names in the source file.
  void set_cursor_shape(int shape);
  void restore_cursor_shape();  // the one before
  int cursor_shape() const { return shape_; }
  // Every long operation shows it; see tbusy_cursor.
  void set_busy_cursor(bool busy);
  void set_background_colour(tcolour colour) { area_->set_background(colour); }
  void focus() { area_->focus(); }

  tpixels drawing_area() const override { return area_->size(); }
  void show_picture() override;
  void repaint() override { area_->repaint(); }
  bool input_waits() override;
  void open_status_dialog(std::string_view name, std::string_view caption) override;
  void set_status_dialog_item(int id, std::string_view text) override;
  void close_status_dialog() override;

 private:
  class tstatus_dialog;
  void paint() override;
  void follow_display();
  const tbitmap& picture() override;
  void mouse(const tmouse& mouse) override;

  twindow& main_window_;
  tgraphics_device& device_;
  std::unique_ptr<tdrawing_area> area_;
  std::unique_ptr<tstatus_dialog> status_;
  tbitmap picture_;
  int shape_ = 0, previous_shape_ = 0;
  bool picture_changed_ = false, painting_ = false;
};

class tbusy_cursor {
 public:
  explicit tbusy_cursor(tscreen_window& window) : window_(window) { window_.set_busy_cursor(true); }
  ~tbusy_cursor() { window_.set_busy_cursor(false); }
  tbusy_cursor(const tbusy_cursor&) = delete;
  tbusy_cursor& operator=(const tbusy_cursor&) = delete;

 private:
  tscreen_window& window_;
};

}  // namespace kv
