#include "drawing/screen/screen_window.hpp"

#include "drawing/display/tests/sample_drawing.hpp"
#include "drawing/screen/draw_to_bitmap.hpp"
#include "platform/gui/remote.hpp"
#include "tests/support/gui.hpp"

#include <algorithm>
#include <chrono>
#include <gtest/gtest.h>

namespace kv {
namespace {

using namespace std::chrono_literals;

class ScreenWindow : public testing::Test {
 protected:
  ScreenWindow() {
    test_application();
    window_ = make_window({}, program_);
    window_->resize({600, 400});
    window_->show();
    EXPECT_EQ(device.create_gl(), topengl_surface::tfailure::none);
    draw_sample(device);
    screen.emplace(*window_, device);
    screen->on_painted = [this] { ++paints; };
    wait_for_paint();
  }
  void wait_for_paint() {
    const int before = paints;
    EXPECT_TRUE(wait_until([&] { return paints > before; }, 10s));
  }
  tbitmap picture() { return device.surface()->read(); }

  tgraphics_device device;
  std::optional<tscreen_window> screen;
  int paints = 0;

 private:
  twindow_program program_;
  std::unique_ptr<twindow> window_;
};

TEST_F(ScreenWindow, PaintsWhatTheOperatorAsksFor) {
  EXPECT_EQ(device.scale.client_width, 600);
  device.zoom_all();
  wait_for_paint();
  const tbitmap plain = picture();

  tdrawing_object& path = *device.find_object_by_name("Chapa");
  screen->marked_object = path.id();
  screen->repaint();
  wait_for_paint();
  EXPECT_NE(picture(), plain);
  device.delete_object(path);
  screen->repaint();
  wait_for_paint();  // with nothing left to mark

  const tbitmap before = picture();
  screen->paint_mode = tscreen_window::tpaint_mode::lighting_preview;
  screen->repaint();
  wait_until([&] { return picture() != before; }, 10s);
  const tbitmap lit = picture();
  auto is_yellow = [](std::uint32_t pixel) { return (pixel >> 16) > 150 && (pixel & 255) < 80; };
  EXPECT_GT(std::ranges::count_if(lit.pixels, is_yellow), 5);  // the light
  EXPECT_NE(lit.pixels[200 * 600 + 245], lit.pixels.front());
  screen->paint_mode = tscreen_window::tpaint_mode::drawing;
  screen->repaint();
  wait_for_paint();
  EXPECT_EQ(picture(), before);
}

TEST_F(ScreenWindow, HasASmallPictureOfTheDrawing) {
  const auto view = device.view.record();
  tpicture_options options{.colours = device.colours, .background = true};
  const auto preview = draw_to_bitmap(device, options, {120, 90});
  ASSERT_TRUE(preview);
  EXPECT_GT(std::ranges::count(preview->pixels, 0xFF0000u), 50);  // the outline
  EXPECT_GT(std::ranges::count(preview->pixels, 0u), 7000);
  options.in_colour = false;
  EXPECT_GT(std::ranges::count(draw_to_bitmap(device, options, {120, 90})->pixels, 0xFFFFFFu), 7000);
  EXPECT_FALSE(draw_to_bitmap(device, options, {0, 90}));
  EXPECT_EQ(device.view.record(), view);
}

TEST_F(ScreenWindow, ReturnsToTheCursorBefore) {
  EXPECT_EQ(screen->cursor_shape(), 101);
  screen->set_cursor_shape(120);
  screen->restore_cursor_shape();
  EXPECT_EQ(screen->cursor_shape(), 101);
}

TEST_F(ScreenWindow, TellsHowFarALongOperationIs) {
  const auto dialogs = watch_dialogs({.opened = [](topen_dialog&) {}});
  device.set_status_dialog_item(100, "nowhere");
  device.open_status_dialog("FB_FILTRA", "");
  ASSERT_EQ(dialogs->open().size(), 1U);
  EXPECT_FALSE(dialogs->open()[0]->modal());
  device.set_status_dialog_item(100, "12");
  EXPECT_EQ(dialogs->open()[0]->controls()->text(100), "12");
  device.close_status_dialog();
  EXPECT_TRUE(dialogs->open().empty());
  device.close_status_dialog();
}

}  // namespace
}  // namespace kv
