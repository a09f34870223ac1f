#include "common/geometry/circles.hpp"

#include "common/geometry/tests/touching.hpp"

namespace kv {
namespace {

const tline x_axis{0, 0, 0}, y_axis{0, 0, pi / 2};

TEST(circles, of_a_radius_touch_and_none_is_missing) {
  trandom random;
  for (int i = 0; i < 3000; ++i) {
    const tarc c = random.any_circle();
    const auto [first, second, third] = random.touching(c);
    const auto& [p, k, a] = first;
    const auto& [q, l, b] = second;
    SCOPED_TRACE(i);
    circles_through_two_points(p, q, c.radius);
    expect_touching(c, p, q);
    circles_through_point_tangent_to_line(p, l, c.radius);
    expect_touching(c, p, l);
    circles_through_point_tangent_to_circle(p, b, c.radius);
    expect_touching(c, p, b);
    circles_tangent_to_two_lines(k, l, c.radius);
    expect_touching(c, k, l);
    circles_tangent_to_two_circles(a, b, c.radius);
    expect_touching(c, a, b);
    circles_tangent_to_line_and_circle(k, b, c.radius);
    expect_touching(c, k, b);
    const double central_angle = angle_between(direction_from(c.centre, p), direction_from(c.centre, q));
    circles_through_two_points_with_angle(p, q, central_angle);
    expect_touching(c, p, q);
  }
}

TEST(circles, come_in_their_order) {
  const double root = std::numbers::sqrt2;
  circles_centred_on_each_other({0, 0}, {3, 4});
  expect_circles({{{0, 0}, 5}, {{3, 4}, 5}});
  circles_centred_tangent_to_circle({3, 0}, circle(0, 0, 5));
  expect_circles({{{3, 0}, 2}, {{3, 0}, 8}});
  circles_centred_tangent_to_circle({0, 0}, circle(0, 0, 5));
  expect_circles({{{0, 0}, 5}});
  circle_centred_tangent_to_line({1, 3}, x_axis);
  expect_circles({{{1, 3}, 3}});
  circles_through_two_points_with_angle({0, 0}, {2, 0}, pi / 2);
  expect_circles({{{1, 1}, root}, {{1, -1}, root}});
  circles_through_two_points_with_angle({0, 0}, {2, 0}, pi);
  expect_circles({{{1, 0}, 1}});
  circles_through_two_points({0, 0}, {8, 0}, 5);
  expect_circles({{{4, 3}, 5}, {{4, -3}, 5}});
  circles_through_two_points({0, 0}, {8, 0}, 4);
  expect_circles({{{4, 0}, 4}});
  circles_through_point_tangent_to_line({0, 2}, x_axis, 2);
  expect_circles({{{-2, 2}, 2}, {{2, 2}, 2}});
  circles_through_point_tangent_to_line({0, -2}, x_axis, 2);
  expect_circles({{{-2, -2}, 2}, {{2, -2}, 2}});
  circles_through_point_tangent_to_line({0, 0}, x_axis, 2);
  expect_circles({{{0, -2}, 2}, {{0, 2}, 2}});
  circles_through_point_tangent_to_circle({4, 0}, circle(0, 0, 1), 2);
  expect_circles({{{2.625, -1.452369}, 2}, {{2.625, 1.452369}, 2}});
  circles_tangent_to_two_lines(x_axis, y_axis, 1);
  expect_circles({{{-1, 1}, 1}, {{1, 1}, 1}, {{-1, -1}, 1}, {{1, -1}, 1}});
  circles_tangent_to_two_circles(circle(0, 0, 1), circle(4, 0, 1), 2);
  expect_circles({{{2, std::sqrt(5)}, 2}, {{2, -std::sqrt(5)}, 2}, {{3, 0}, 2}, {{1, 0}, 2}});
  circles_tangent_to_two_circles(circle(0, 0, 1), circle(6, 0, 1), 2);
  expect_circles({{{3, 0}, 2}});
  circles_tangent_to_line_and_circle(x_axis, circle(0, 0, 3), 1);
  const double outside = std::sqrt(15), inside = std::sqrt(3);
  expect_circles({{{-outside, 1}, 1},
                  {{outside, 1}, 1},
                  {{-outside, -1}, 1},
                  {{outside, -1}, 1},
                  {{-inside, 1}, 1},
                  {{inside, 1}, 1},
                  {{-inside, -1}, 1},
                  {{inside, -1}, 1}});
}

TEST(circles, tell_why_there_is_none) {
  expect_answer(geo_circles, 290, 0, [] { circles_through_two_points_with_angle({0, 0}, {2, 0}, 0.8e-5); });
  expect_answer(geo_circles, 0, 2, [] { circles_through_two_points_with_angle({0, 0}, {2, 0}, 3e-5); });
  expect_answer(geo_circles, 297, 0, [] { circles_through_two_points({0, 0}, {8, 0}, 3); });
  expect_answer(geo_circles, 286, 0, [] { circles_through_point_tangent_to_line({0, 4 + 1.2e-5}, x_axis, 2); });
  expect_answer(geo_circles, 0, 1, [] { circles_through_point_tangent_to_line({0, 4 + 0.8e-5}, x_axis, 2); });
  expect_answer(geo_circles, untouched, 2, [] { circles_through_point_tangent_to_line({0, 0}, x_axis, 2); });
  expect_answer(geo_circles, 288, 0, [] { circles_through_point_tangent_to_circle({20, 0}, circle(0, 0, 1), 2); });
  expect_answer(geo_circles, 281, 0, [] { circles_tangent_to_two_lines(x_axis, {0, 5, pi}, 1); });
  expect_answer(geo_circles, 287, 0, [] { circles_tangent_to_two_circles(circle(0, 0, 1), circle(20, 0, 1), 2); });
  expect_answer(geo_circles, 289, 0, [] { circles_tangent_to_line_and_circle(x_axis, circle(0, 9, 1), 2); });
  expect_answer(geo_circles, untouched, 1, [] { circle_from_centre({1, 1}, 2); });
}

TEST(circles, keep_what_they_promise_to_keep) {
  geo_circles[0] = {{1, 2}, 3, 4, 5};
  circle_from_centre({7, 8}, 9);
  EXPECT_EQ(geo_circles[0].start_angle, 3);
  EXPECT_EQ(geo_circles[0].end_angle, 4);
  circles_through_two_points_with_angle({1, 1}, {1, 1}, 1);
  EXPECT_EQ(geo_error, 280);
  expect_circles({{{7, 8}, 9}});
  circles_through_two_points_with_angle({0, 0}, {2, 0}, 0);
  EXPECT_EQ(geo_circles[0].radius, 0);
  // Results may be arguments of the next construction.
  circles_centred_on_each_other({0, 0}, {10, 0});
  circles_tangent_to_two_circles(geo_circles[0], geo_circles[1], 20);
  EXPECT_EQ(geo_circles.count(), 4);
  for (const tarc& found : geo_circles)
    EXPECT_LT(std::max(gap(found, circle(0, 0, 10)), gap(found, circle(10, 0, 10))), exactly);
}

}  // namespace
}  // namespace kv
