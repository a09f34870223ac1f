#include "cam/preparation/path_transforms.hpp"

#include "cam/preparation/tests/paths.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(inclined_machining, shortens_or_stretches_along_the_tilt_from_the_focus) {
  const double c = std::cos(pi / 6), diagonal = std::sqrt(0.5);
  const struct {
    tinclination inclination;
    tpoint end;
  } cases[] = {
      {{}, {10, 10}},
      {{.angle_a = pi / 6}, {10 * c, 10}},
      {{.angle_a = pi / 6, .wire_inclined = true}, {10 / c, 10}},
      {{.angle_b = -pi / 6, .focus = {3, 4}, .keep_sources = true}, {10, 4 + 6 * c}},
      {{.angle_a = pi / 6, .angle_b = pi / 6}, {10 * diagonal, 10 * diagonal}},
  };
  for (const auto& [inclination, end] : cases) {
    tgraphic_view view;
    tdrawing_object& construction = view.construction();
    telement source = line({0, 0}, {10, 10});
    select_element(source);
    construction.set_elements({source, point(7, 7)});
    view.end_step();
    ASSERT_EQ(make_inclined_machining(view, inclination), 0);
    ASSERT_EQ(construction.element_count(), inclination.keep_sources ? 3 : 2);
    EXPECT_TRUE(same_point(construction.elements().back().segment().end, end));
    view.undo_last();
    ASSERT_EQ(view.construction().element_count(), 2);
    EXPECT_NEAR(contour_length(view.construction()), std::sqrt(200), 1e-9);
  }
  tgraphic_view view;
  EXPECT_EQ(make_inclined_machining(view, {.angle_a = pi / 2, .wire_inclined = true}), 256);
}

TEST(lathe_tool_shape, is_measured_from_the_innermost_point) {
  // From radius 10 to 20 the face of a tool with a rake of 30 degrees is so long.
  const double face = std::sqrt(400 - 25) - 10 * std::cos(pi / 6);
  const struct {
    double side;
    tform_tool tool;
    double depth;
  } cases[] = {{1, {}, 10},
               {-1, {}, -10},
               {1, {.rake = pi / 6}, face * std::cos(pi / 6)},
               {1, {.rake = pi / 6, .clearance = pi / 6}, face / 2}};
  for (const auto& [side, tool, depth] : cases) {
    tgraphic_view view;
    selected_path(view, {line({0, 10 * side}, {5, 20 * side})});
    view.end_step();
    ASSERT_EQ(make_lathe_tool_shape(view, tool), 0);
    ASSERT_EQ(view.object_count(), 3);
    const tsegment edge = view.object_at(3)->get_element(1).segment();
    EXPECT_TRUE(same_point(edge.start, {0, 0}));
    EXPECT_TRUE(same_point(edge.end, {5, depth}));
    view.undo_last();
    EXPECT_EQ(view.object_count(), 2);
  }
}

TEST(lathe_tool_shape, stops_at_a_profile_that_touches_the_axis) {
  tgraphic_view view;
  selected_path(view, {arc({0, 10}, 5, 0, pi / 2)});
  selected_path(view, {line({0, 0}, {5, 20})});
  EXPECT_EQ(make_lathe_tool_shape(view, {}), 347);
  ASSERT_EQ(view.object_count(), 4);
  EXPECT_GT(view.object_at(4)->element_count(), 10);
}

}  // namespace
}  // namespace kv
