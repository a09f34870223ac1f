#include "common/geometry/lines.hpp"

#include "common/geometry/tests/near.hpp"

#include <numbers>
#include <random>

namespace kv {
namespace {

tarc circle(double x, double y, double r) { return {{x, y}, 0, 0, r}; }

struct tline_expected {
  tpoint through;
  double angle;
};

void expect_lines(std::initializer_list<tline_expected> expected) {
  ASSERT_EQ(geo_lines.count(), static_cast<int>(expected.size()));
  for (int i = 0; const auto& [through, angle] : expected) {
    EXPECT_NEAR(signed_distance_to_line(through, geo_lines[i]), 0, exactly) << "line " << i;
    expect_direction(geo_lines[i++].angle, angle);
  }
}

TEST(lines, intersect_lines) {
  const struct {
    tline a, b;
    int error;
    tpoint at;
  } cases[] = {
      {{0, 0, 0}, {2, 5, pi / 2}, 0, {2, 0}},
      {{2, 5, pi / 2}, {0, 0, 0}, 0, {2, 0}},
      {{0, 0, pi / 4}, {4, 0, 3 * pi / 4}, 0, {2, 2}},
      {{0, 0, 0}, {0, 0, pi}, 281, {}},
      {{0, 0, 0}, {5, 0, 0.8e-5}, 281, {}},
      {{0, 0, 0}, {5, 0, 1.2e-5}, 0, {5, 0}},
  };
  for (const auto& [a, b, error, at] : cases) {
    geo_error = 999;
    intersect_lines(a, b);
    EXPECT_EQ(geo_error, error);
    if (error) EXPECT_TRUE(geo_points.empty());
    else expect_points(geo_points, {at});
  }
}

TEST(lines, a_line_along_an_axis_gives_its_coordinate_to_the_last_bit) {
  const double x = 12.0005, y = -0.1235;
  for (double across : {0.0, pi, -pi}) {
    for (double up : {pi / 2, -pi / 2}) {
      EXPECT_EQ(lines_meeting({1.1, y, across}, {x, 7.7, up}).points[0], (tpoint{x, y}));
      EXPECT_EQ(lines_meeting({x, 7.7, up}, {1.1, y, across}).points[0], (tpoint{x, y}));
    }
    EXPECT_EQ(lines_meeting({1.1, 3, 0.7}, {5, y, across}).points[0].y, y);
    EXPECT_EQ(foot_on_line({x, 3}, {1.1, y, across}), (tpoint{x, y}));
  }
}

TEST(lines, intersect_line_circle_follows_the_line) {
  const tline x_axis{0, 0, 0};
  intersect_line_circle(x_axis, circle(0, 0, 2));
  expect_points(geo_points, {{-2, 0}, {2, 0}});
  intersect_line_circle({0, 0, pi}, circle(0, 0, -2));
  expect_points(geo_points, {{2, 0}, {-2, 0}});
  for (double off : {-0.8e-5, 0.0, 0.8e-5}) {
    intersect_line_circle(x_axis, circle(0, 1 + off, 1));
    expect_points(geo_points, {{0, 0}}, 2e-5);
    EXPECT_EQ(geo_error, 0);
  }
  intersect_line_circle(x_axis, circle(0, 1 - 1.2e-5, 1));
  EXPECT_EQ(geo_points.count(), 2);
  intersect_line_circle(x_axis, circle(0, 1 + 1.2e-5, 1));
  EXPECT_EQ(geo_points.count(), 0);
  EXPECT_EQ(geo_error, 282);
}

TEST(lines, circle_points_toward_keeps_the_results_at_the_centre) {
  circle_points_toward({10, 0}, circle(0, 0, 2));
  expect_points(geo_points, {{2, 0}, {-2, 0}});
  circle_points_toward({0.8e-5, 0}, circle(0, 0, 2));
  EXPECT_EQ(geo_error, 294);
  expect_points(geo_points, {{2, 0}, {-2, 0}});
}

TEST(lines, intersect_circles) {
  const struct {
    tarc a, b;
    int error;
    std::initializer_list<tpoint> points;
  } cases[] = {
      {circle(0, 0, 5), circle(8, 0, 5), 0, {{4, 3}, {4, -3}}},
      {circle(8, 0, 5), circle(0, 0, 5), 0, {{4, -3}, {4, 3}}},
      {circle(0, 0, 5), circle(10, 0, 5), 0, {{5, 0}}},
      {circle(0, 0, 5), circle(2, 0, 3), 0, {{5, 0}}},
      {circle(0, 0, 1), circle(0.8e-5, 0, 2), 284, {}},
      {circle(0, 0, 1), circle(5, 0, 1), 291, {}},
      {circle(0, 0, 9), circle(5, 0, 1), 291, {}},
      {circle(0, 0, 5), circle(10 + 1.2e-5, 0, 5), 291, {}},
  };
  for (const auto& [a, b, error, points] : cases) {
    geo_error = 999;
    intersect_circles(a, b);
    EXPECT_EQ(geo_error, error);
    expect_points(geo_points, points);
  }
  intersect_circles(circle(0, 0, 5), circle(10 + 0.8e-5, 0, 5));
  expect_points(geo_points, {{5, 0}}, 1e-5);
}

TEST(lines, perpendicular_bisector_comes_second) {
  perpendicular_bisector({0, 0}, {2, 0});
  expect_lines({{{1, 0}, 0}, {{1, 0}, pi / 2}});
  expect_points(geo_points, {{1, 0}});
  perpendicular_bisector({7, 7}, {7, 7});
  EXPECT_EQ(geo_error, 280);
  expect_lines({{{1, 0}, 0}, {{1, 0}, pi / 2}});
}

TEST(lines, parallel_lines_left_first) {
  parallel_lines({0, 0, 0}, 1);
  expect_lines({{{0, 1}, 0}, {{0, -1}, 0}});
  parallel_lines({0, 0, 0}, -1);
  expect_lines({{{0, -1}, 0}, {{0, 1}, 0}});
}

TEST(lines, angle_bisectors) {
  const double nearly_left = pi - 1e-7;
  const struct {
    tline a, b;
    int error;
    std::initializer_list<tline_expected> lines;
  } cases[] = {
      {{0, 0, 0}, {0, 0, pi / 2}, 0, {{{0, 0}, pi / 4}, {{0, 0}, 3 * pi / 4}}},
      {{0, 0, 0}, {0, 4, 0}, 0, {{{0, 2}, 0}}},
      {{0, 0, 0}, {0, 4, pi}, 0, {{{0, 2}, 0}}},
      {{0, 0, 0}, {3, 0, 0}, 283, {}},
      // both to the left, on either side of where directions begin again
      {{0, 0, -pi}, {0, 4, nearly_left}, 0, {{{0, 2}, pi - 0.5e-7}}},
  };
  for (const auto& [a, b, error, lines] : cases) {
    geo_error = 999;
    angle_bisectors(a, b);
    EXPECT_EQ(geo_error, error);
    expect_lines(lines);
  }
}

TEST(lines, tangents_from_a_point) {
  tangent_lines_from_point({10, 0}, circle(0, 0, 5));
  expect_lines({{{10, 0}, -5 * pi / 6}, {{10, 0}, 5 * pi / 6}});
  tangent_lines_from_point({5, 0}, circle(0, 0, 5));
  expect_lines({{{5, 0}, -pi / 2}});
  tangent_lines_from_point({1, 0}, circle(0, 0, 5));
  expect_lines({});
  EXPECT_EQ(geo_error, 285);
}

TEST(lines, tangents_to_two_circles) {
  const double half_root3 = std::numbers::sqrt3 / 2;
  tangent_lines_to_two_circles(circle(0, 0, 1), circle(4, 0, 1));
  expect_lines({{{0, 1}, 0}, {{0, -1}, 0}, {{0.5, half_root3}, -pi / 6}, {{0.5, -half_root3}, pi / 6}});
  tangent_lines_to_two_circles(circle(0, 0, 3), circle(1, 0, 1));
  expect_lines({});
  EXPECT_EQ(geo_error, 284);

  const struct {
    double distance;
    int count;
  } cases[] = {{2 + 0.8e-5, 1}, {2 + 1.2e-5, 2}, {4 - 1.2e-5, 2}, {4 - 0.8e-5, 3}, {4 + 0.8e-5, 3}, {4 + 1.2e-5, 4}};
  for (const auto& [distance, count] : cases) {
    tangent_lines_to_two_circles(circle(0, 0, 3), circle(distance, 0, 1));
    EXPECT_EQ(geo_lines.count(), count) << distance;
  }
}

// Whatever the figures, what is given as common lies on both, and tangents touch.
TEST(lines, results_keep_their_promise) {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> place(-100, 100), turn(-pi, pi), size(1, 80);
  const double by_arcsin = 300 * 1e-5;  // its tolerance over the largest distance here
  int met = 0;
  for (int i = 0; i < 2000; ++i) {
    const tarc a = circle(place(random), place(random), size(random)),
               b = circle(place(random), place(random), size(random));
    const tline line{place(random), place(random), turn(random)};
    for (const tpoint& p : line_circle_meeting(line, a).points) {
      EXPECT_NEAR(signed_distance_to_line(p, line), 0, exactly);
      EXPECT_NEAR(distance_to_circle(p, a), 0, exactly);
    }
    for (const tpoint& p : circles_meeting(a, b).points) {
      ++met;
      EXPECT_NEAR(distance_to_circle(p, a), 0, exactly);
      EXPECT_NEAR(distance_to_circle(p, b), 0, exactly);
    }
    tangent_lines_to_two_circles(a, b);
    for (const tline& tangent : geo_lines) {
      EXPECT_NEAR(line_circle_distance(tangent, a), 0, by_arcsin);
      EXPECT_NEAR(line_circle_distance(tangent, b), 0, by_arcsin);
    }
    tangent_lines_at_angle(a, line.angle);
    for (const tline& tangent : geo_lines) EXPECT_NEAR(line_circle_distance(tangent, a), 0, exactly);
    tangent_lines_from_point(b.centre, a);
    for (const tline& tangent : geo_lines) {
      EXPECT_NEAR(line_circle_distance(tangent, a), 0, by_arcsin);
      EXPECT_NEAR(signed_distance_to_line(b.centre, tangent), 0, exactly);
    }
  }
  EXPECT_GT(met, 500);
}

}  // namespace
}  // namespace kv
