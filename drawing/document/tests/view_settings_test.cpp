#include "drawing/document/view_settings.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(ViewSettings, StandInDrawingsByteForByte) {
  tview_settings::trecord record;
  for (std::size_t i = 0; i < record.size; ++i) record.bytes[i] = static_cast<unsigned char>(i % 100);
  record.put<std::uint8_t>(0, 0);
  record.put<std::uint8_t>(1, 1);
  record.put<std::uint8_t>(2, 1);
  record.put<std::uint8_t>(3, 0);
  record.put<float>(28, -5);
  record.put<float>(32, 15);
  record.put<double>(84, 2.5);
  const auto settings = tview_settings::from(record);
  EXPECT_TRUE(settings.show_user_origin);
  EXPECT_EQ(settings.window.xmin, -5);
  EXPECT_EQ(settings.window.xmax, 15);
  EXPECT_EQ(settings.grid_step.y, 2.5);
  EXPECT_EQ(settings.record(), record);
}

TEST(ViewSettings, LayTheGridInTheWindow) {
  tview_settings view{.show_user_origin = true, .window = {-12, 21, -3, 8}, .zoom = 3};
  view.user_origin = {3, 4};
  view.grid_step = {5, 1};
  const auto grid = grid_layout(view);
  ASSERT_TRUE(grid);
  EXPECT_EQ(grid->first, (tpoint{-12, -3}));
  EXPECT_EQ(grid->count_x, 8);
  EXPECT_EQ(grid->count_y, 13);
  const auto pixels = grid_layout_in_pixels(view, {.pixels_per_unit_x = 9, .pixels_per_unit_y = 9});
  EXPECT_EQ(pixels->first, (tpoint{0, 0}));
  EXPECT_EQ(pixels->step, (tpoint{45, 9}));

  view.zoom = 2;  // lines 2 millimetres apart are too close
  EXPECT_FALSE(grid_layout(view));
  view.zoom = 200;
  EXPECT_FALSE(grid_layout(view));
}

}  // namespace
}  // namespace kv
