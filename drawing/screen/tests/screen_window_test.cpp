#include "drawing/screen/screen_window.hpp"

#include "drawing/display/tests/sample_drawing.hpp"
#include "platform/gui/application.hpp"
#include "tests/support/gui.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

using namespace std::chrono_literals;

TEST(ScreenWindow, ShowsTheDrawingAndItsChanges) {
  test_application();
  tgraphics_device device;
  ASSERT_EQ(device.create_opengl(), topengl_surface::tfailure::none);
  draw_sample(device);
  twindow_program program;
  auto window = make_window({.caption = "x"}, program);
  window->resize({600, 400});
  int painted = 0;
  tscreen_window screen(*window, device);
  screen.on_painted = [&] { ++painted; };
  window->show();
  wait_until([&] { return painted > 0; }, 10s);
  EXPECT_EQ(device.scale.client_width, 600);
  device.zoom_all();
  wait_until([&] { return painted > 1; }, 10s);
  window->save_picture("/tmp/vx/window.png");
  device.open_status_dialog("FB_FILTRA", "Filtro");
  device.set_status_dialog_item(100, "12");
  device.close_status_dialog();
}

}  // namespace
}  // namespace kv
