#include "platform/gui/opengl.hpp"

#include <GL/gl.h>
#include <gtest/gtest.h>

namespace kv {
namespace {

void fill(float red, float green, float blue) {
  glClearColor(red, green, blue, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

TEST(OpenglSurface, ShowsAnImageWhenItIsPresented) {
  topengl_surface::tfailure failure{};
  auto surface = topengl_surface::make(failure);
  ASSERT_TRUE(surface) << static_cast<int>(failure);
  for (bool smooth : {true, false}) {
    surface->set_smooth(smooth);
    surface->resize({40, 20});
    EXPECT_EQ(surface->read(), tbitmap({40, 20}, 0));
    surface->draw_on(topengl_image::hidden);
    fill(1, 0, 0);
    EXPECT_EQ(surface->read().colour_at(5, 5), 0u);
    surface->present(true);
    EXPECT_EQ(surface->read(), tbitmap({40, 20}, make_colour(255, 0, 0)));
    surface->draw_on(topengl_image::visible);
    fill(0, 0, 1);
    EXPECT_EQ(surface->read().colour_at(5, 5), make_colour(0, 0, 255));
    surface->present();
    EXPECT_EQ(surface->read().colour_at(5, 5), make_colour(255, 0, 0));
    surface->resize({41, 20});
  }
}

TEST(OpenglSurface, HasItsFirstRowAtTheTop) {
  topengl_surface::tfailure failure{};
  auto surface = topengl_surface::make(failure);
  ASSERT_TRUE(surface);
  surface->resize({10, 10});
  surface->draw_on(topengl_image::visible);
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 8, 10, 2);
  fill(1, 1, 1);
  EXPECT_EQ(surface->read().colour_at(0, 0), 0xFFFFFFu);
  EXPECT_EQ(surface->read().colour_at(0, 9), 0u);
}

}  // namespace
}  // namespace kv
