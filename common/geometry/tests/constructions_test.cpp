#include "common/geometry/constructions.hpp"

#include "common/geometry/elements.hpp"
#include "common/geometry/tests/touching.hpp"

namespace kv {
namespace {

const tsegment across = segment_between({0, 0}, {10, 0}), up = segment_between({0, 0}, {0, 10});
const tarc quarter{{0, 0}, 0, pi / 2, 5}, clockwise_quarter{{0, 0}, pi / 2, 0, -5};

void expect_segments(std::initializer_list<std::array<tpoint, 2>> expected) {
  ASSERT_EQ(geo_construction.count(), static_cast<int>(expected.size()));
  for (int i = 0; const auto& [start, end] : expected) {
    const telement& e = geo_construction[i++];
    EXPECT_EQ(e, segment_element(e.segment()));
    expect_point(e.segment().start, start);
    expect_point(e.segment().end, end);
    if (!same_point(start, end)) expect_direction(e.segment().angle, direction_from(start, end));
  }
}

TEST(constructions, segments) {
  make_segment({1, 2}, {4, 6});
  expect_segments({{{{1, 2}, {4, 6}}}});
  segment_centred_at_point({1, 1}, pi / 2, -4);
  expect_segments({{{{1, -1}, {1, 3}}}});
  segment_from_point_polar({1, 1}, {5, pi});
  expect_segments({{{{1, 1}, {-4, 1}}}});
  segment_from_point_relative({1, 1}, up, {5, pi / 2});
  expect_segments({{{{1, 1}, {-4, 1}}}});
  translate_segment(across, {3, pi / 2});
  expect_segments({{{{0, 3}, {10, 3}}}});
  offset_segment(across, 2);
  expect_segments({{{{0, 2}, {10, 2}}}, {{{0, -2}, {10, -2}}}});
  segment_at_angle_to_segment({1, 1}, across, pi / 2, 4);
  expect_segments({{{{1, 3}, {1, -1}}}});
  perpendicular_segment_to_segment({4, 3}, across, false);
  expect_segments({{{{4, 3}, {4, 0}}}});
  perpendicular_segment_to_segment({14, 3}, across, true);
  expect_segments({{{{14, 3}, {14, 0}}}});
}

TEST(constructions, bisector_segments) {
  bisector_segments(across, segment_between({0, 4}, {10, 4}));
  expect_segments({{{{0, 2}, {10, 2}}}});
  bisector_segments(across, segment_between({10, 4}, {0, 4}));
  expect_segments({{{{0, 2}, {10, 2}}}});
  bisector_segments(across, up);
  expect_segments({{{{0, 0}, {5, 5}}}, {{{2.5, -2.5}, {-2.5, 2.5}}}});
  bisector_segments(segment_between({0, 0}, {0.8e-5, 0}), segment_between({0, 4}, {0.8e-5, 4}));
  EXPECT_EQ(geo_error, 290);
}

TEST(constructions, tangent_segments) {
  tangent_segments_with_direction(quarter, pi / 2, 2, true);
  expect_segments({{{{5, -1}, {5, 1}}}, {{{-5, -1}, {-5, 1}}}});
  tangent_segments_with_direction(clockwise_quarter, pi, 2, false);
  expect_segments({{{{1, 5}, {-1, 5}}}});
  tangent_segments_to_circle_with_direction({1, 1}, -5, 0, 2);
  expect_segments({{{{0, -4}, {2, -4}}}, {{{0, 6}, {2, 6}}}});
  quadrant_tangent_segments(quarter, 2, false);
  expect_segments({{{{5, -1}, {5, 1}}}, {{{1, 5}, {-1, 5}}}});
  quadrant_tangent_segments(quarter, 2, true);
  expect_segments({{{{5, -1}, {5, 1}}}, {{{1, 5}, {-1, 5}}}, {{{-5, 1}, {-5, -1}}}, {{{-1, -5}, {1, -5}}}});
  tangent_segments_at_angle_to_segment(quarter, up, pi / 2, 2, true);
  expect_segments({{{{-1, 5}, {1, 5}}}, {{{-1, -5}, {1, -5}}}});

  const double x = 2.5, y = std::sqrt(18.75);
  tangent_segments_from_point_to_arc({10, 0}, clockwise_quarter, true);
  expect_segments({{{{10, 0}, {x, -y}}}, {{{10, 0}, {x, y}}}});
  tangent_segments_from_point_to_arc({10, 0}, quarter, false);
  expect_segments({{{{10, 0}, {x, y}}}});
  tangent_segments_from_point_to_arc({0, 5}, quarter, false);
  expect_segments({{{{5, 5}, {-5, 5}}}});

  tangent_segments_to_two_arcs(quarter, circle(20, 0, 5), true, true);
  ASSERT_EQ(geo_construction.count(), 4);
  expect_point(geo_construction[0].segment().end, {20, 5});
  expect_point(geo_construction[1].segment().end, {20, -5});
  tangent_segments_to_two_arcs(quarter, circle(20, 0, 5), false, true);
  expect_segments({{{{0, 5}, {20, 5}}}, {{{x, y}, {20 - x, -y}}}});
  tangent_segments_to_two_arcs(quarter, circle(8, 0, 3), true, true);
  ASSERT_EQ(geo_construction.count(), 3);
  EXPECT_NEAR(element_length(geo_construction[2]), 8, exactly);
  expect_point(element_midpoint(geo_construction[2]), {5, 0});
}

TEST(constructions, arcs) {
  make_arc(clockwise_quarter);
  expect_arcs({clockwise_quarter});
  make_arc_from_centre({1, 1}, 3, 0.5, 1);
  expect_arcs({{{1, 1}, 0.5, 1, 3}});
  arcs_from_centre_and_angles({1, 1}, pi / 6, 5 * pi / 6, 3);
  expect_arcs({{{1, 1}, pi / 6, 5 * pi / 6, 3}, {{1, 1}, pi / 6, 5 * pi / 6, -3}});
  translate_arc(quarter, {2, pi});
  expect_arcs({{{-2, 0}, 0, pi / 2, 5}});
  quarter_arcs_centred_through_other({0, 0}, {0, 4});
  expect_arcs({{{0, 0}, pi / 4, 3 * pi / 4, 4}, {{0, 4}, -3 * pi / 4, -pi / 4, 4}});

  offset_arc(quarter, 5, false);
  expect_arcs({{{0, 0}, 0, pi / 2, 10}});
  offset_arc(quarter, 8, false);
  expect_arcs({{{0, 0}, 0, pi / 2, 13}, {{0, 0}, pi, -pi / 2, 3}});
  offset_arc(quarter, 8, true);
  expect_arcs({{{0, 0}, 0, pi / 2, 13}, {{0, 0}, 0, pi / 2, 3}});
  offset_arc(clockwise_quarter, 2, false);
  expect_arcs({{{0, 0}, pi / 2, 0, -3}, {{0, 0}, pi / 2, 0, -7}});
}

TEST(constructions, mean_arc_of_concentric_arcs) {
  const tarc inner{{0, 0}, pi / 3, 2 * pi / 3, 10}, outer{{0, 0}, 2 * pi / 3, pi / 3, -20};
  mean_arc_of_concentric_arcs(inner, outer, false, false);
  expect_arcs({{{0, 0}, pi / 3, 2 * pi / 3, 15}});
  mean_arc_of_concentric_arcs(inner, outer, true, false);
  expect_arcs({{{0, 0}, pi / 3, 2 * pi / 3, 15}});
  mean_arc_of_concentric_arcs(inner, outer, true, true);
  expect_arcs({{{0, 0}, 0, -pi / 2, 15}});
  // Where the angles start anew.
  mean_arc_of_concentric_arcs({{0, 0}, 3, -3, 10}, {{0, 0}, 2.9, -2.9, 20}, false, false);
  expect_arcs({{{0, 0}, 2.95, -2.95, 15}});
  mean_arc_of_concentric_arcs({{0, 0}, 2.5, 2.7, 10}, {{0, 0}, -2.7, -2.5, 20}, false, false);
  expect_arcs({{{0, 0}, pi - 0.1, pi + 0.1, 15}});
}

TEST(constructions, arcs_about_a_centre_touch_in_their_middle) {
  arcs_centred_tangent_to_arc({8, 0}, quarter, pi / 3, true);
  expect_arcs({{{8, 0}, 5 * pi / 6, -5 * pi / 6, 3}, {{8, 0}, 5 * pi / 6, -5 * pi / 6, 13}});
  arcs_centred_tangent_to_arc({3, 0}, clockwise_quarter, pi / 3, false);
  expect_arcs({{{3, 0}, -pi / 6, pi / 6, 2}});
  arcs_centred_tangent_to_segment({4, -3}, across, pi / 3, false);
  expect_arcs({{{4, -3}, pi / 3, 2 * pi / 3, 3}});
  arcs_centred_tangent_to_segment({14, -3}, across, pi / 3, true);
  expect_arcs({{{14, -3}, pi / 3, 2 * pi / 3, 3}});
}

TEST(constructions, tell_why_there_is_none) {
  expect_answer(geo_construction, 280, 0, [] { make_segment({0, 0}, {0.8e-5, 0}); });
  expect_answer(geo_construction, 0, 1, [] { make_segment({0, 0}, {1.2e-5, 0}); });
  expect_answer(geo_construction, 280, 0, [] { segment_centred_at_point({0, 0}, 1, 0.8e-5); });
  expect_answer(geo_construction, untouched, 1, [] { segment_from_point_polar({0, 0}, {1, 1}); });
  expect_answer(geo_construction, 0, 1, [] { segment_from_point_relative({0, 0}, across, {1, 1}); });
  expect_answer(geo_construction, untouched, 2, [] { offset_segment(across, 1); });
  expect_answer(geo_construction, 294, 0, [] { perpendicular_segment_to_segment({14, 3}, across, false); });
  expect_answer(geo_construction, 280, 1, [] { perpendicular_segment_to_segment({4, 0}, across, false); });
  expect_answer(geo_construction, 290, 0, [] { tangent_segments_with_direction(quarter, pi / 4, 2, false); });
  expect_answer(geo_construction, 280, 2, [] { tangent_segments_with_direction(quarter, pi / 4, 0, true); });
  expect_answer(geo_construction, 290, 0, [] { quadrant_tangent_segments({{0, 0}, 0.5, 1, 5}, 2, false); });
  expect_answer(geo_construction, 290, 0,
                [] { tangent_segments_at_angle_to_segment(quarter, across, pi / 4, 2, false); });
  expect_answer(geo_construction, 285, 0, [] { tangent_segments_from_point_to_arc({1, 1}, quarter, true); });
  expect_answer(geo_construction, 290, 0, [] { tangent_segments_from_point_to_arc({-10, -10}, quarter, false); });
  expect_answer(geo_construction, 284, 0, [] { tangent_segments_to_two_arcs(quarter, circle(1, 0, 1), true, true); });
  expect_answer(geo_construction, 290, 0, [] {
    tangent_segments_to_two_arcs({{0, 0}, 3, -3, 5}, circle(20, 0, 5), false, true);
  });
  expect_answer(geo_construction, 310, 0, [] { make_arc_from_centre({0, 0}, 0.8e-5, 0, 1); });
  expect_answer(geo_construction, untouched, 1, [] { make_arc_from_centre({0, 0}, -1.2e-5, 0, 1); });
  expect_answer(geo_construction, 310, 0, [] { arcs_from_centre_and_angles({0, 0}, 0, 1, 0); });
  expect_answer(geo_construction, 310, 0, [] { arcs_from_centre_and_angles({0, 0}, pi / 6, pi / 6 + 2 * pi, 1); });
  expect_answer(geo_construction, untouched, 2, [] { offset_arc(quarter, 1, false); });
  expect_answer(geo_construction, 298, 0,
                [] { mean_arc_of_concentric_arcs(quarter, circle(1.2e-5, 0, 1), false, true); });
  expect_answer(geo_construction, 0, 1,
                [] { mean_arc_of_concentric_arcs(quarter, circle(0.8e-5, 0, 1), false, true); });
  expect_answer(geo_construction, 280, 2, [] { quarter_arcs_centred_through_other({1, 1}, {1, 1}); });
  expect_answer(geo_construction, 284, 0, [] { arcs_centred_tangent_to_arc({0, 0}, quarter, 1, true); });
  expect_answer(geo_construction, 290, 0, [] {
    arcs_centred_tangent_to_arc({0, -10}, {{0, 0}, 0.1, 0.2, 5}, 1, false);
  });
  expect_answer(geo_construction, 290, 0, [] { arcs_centred_tangent_to_segment({14, 3}, across, 1, false); });
}

}  // namespace
}  // namespace kv
