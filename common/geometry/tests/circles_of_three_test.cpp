#include "common/geometry/circles_of_three.hpp"

#include "common/geometry/tests/touching.hpp"

namespace kv {
namespace {

TEST(circles_of_three, every_circle_touches_and_none_is_missing) {
  trandom random;
  for (int i = 0; i < 3000; ++i) {
    const tarc c = random.any_circle();
    const auto [first, second, third] = random.touching(c);
    const auto& [p, k, a] = first;
    const auto& [q, l, b] = second;
    const auto& [r, m, d] = third;
    SCOPED_TRACE(i);
    circle_through_three_points(p, q, r);
    expect_touching(c, p, q, r);
    circles_tangent_to_three_lines(k, l, m);
    expect_touching(c, k, l, m);
    circles_through_two_points_tangent_to_line(p, q, m);
    expect_touching(c, p, q, m);
    circles_through_two_points_tangent_to_circle(p, q, d);
    expect_touching(c, p, q, d);
    circles_through_point_tangent_to_line_and_circle(p, l, d);
    expect_touching(c, p, l, d);
    circles_through_point_tangent_to_two_circles(p, b, d);
    expect_touching(c, p, b, d);
    circles_through_point_tangent_to_two_lines(p, l, m);
    expect_touching(c, p, l, m);
    circles_tangent_to_two_lines_and_circle(k, l, d);
    expect_touching(c, k, l, d);
    circles_tangent_to_line_and_two_circles(k, b, d);
    expect_touching(c, k, b, d);
    circles_tangent_to_three_circles(a, b, d);
    expect_touching(c, a, b, d);
  }
}

TEST(circles_of_three, come_in_their_order) {
  const tline x_axis{0, 0, 0}, y_axis{0, 0, pi / 2}, rising{0, 0, pi / 4}, falling{0, 0, 3 * pi / 4};
  circles_through_two_points_tangent_to_line({0, 1}, {0, 3}, x_axis);
  expect_circles({{{1.732051, 2}, 2}, {{-1.732051, 2}, 2}});
  circles_through_two_points_tangent_to_line({-1, 2}, {1, 2}, {0, 0, pi / 6});
  expect_circles({{{0, 14.63325}, 12.672766}, {{0, 1.36675}, 1.183641}});
  circles_through_two_points_tangent_to_line({-1, 2}, {1, 2}, x_axis);
  expect_circles({{{0, 1.25}, 1.25}});
  circles_through_two_points_tangent_to_circle({-1, 0}, {1, 0}, circle(0, 5, 1));
  expect_circles({{{0, 2.916667}, 3.083333}, {{0, 1.875}, 2.125}});
  circles_through_two_points_tangent_to_circle({0, 0}, {1, 3}, circle(6, 1, 1));
  expect_circles({{{3.507523, 0.497492}, 3.542628}, {{2.427961, 0.857346}, 2.574886}});
  circles_through_point_tangent_to_line_and_circle({1, -2}, x_axis, circle(6, -3, 1));
  expect_circles({{{3.071068, -2.07233}, 2.07233}, {{-11.071068, -37.42767}, 37.42767}, {{3.9, -3.1025}, 3.1025}});
  circles_through_point_tangent_to_line_and_circle({3, 1}, y_axis, circle(5, 4, 1));
  expect_circles({{{11.898979, -6.898979}, 11.898979}, {{2.101021, 2.898979}, 2.101021}, {{75, -20}, 75}, {{3, 4}, 3}});
  circles_through_point_tangent_to_two_circles({0, 0}, circle(5, 1, 1), circle(-2, 6, 2));
  expect_circles({{{2.607222, 6.071667}, 6.60778},
                  {{1.420555, 2.511666}, 2.885558},
                  {{2.731552, 2.643448}, 3.80121},
                  {{0.572019, 4.802981}, 4.836924}});
  circles_through_point_tangent_to_two_circles({0, 1}, circle(-4, 0, 1), circle(4, 0, 1));
  expect_circles({{{0, -3}, 4}, {{2.065591, -7}, 8.262364}, {{-2.065591, -7}, 8.262364}});
  circles_through_point_tangent_to_two_lines({3, 1}, x_axis, y_axis);
  expect_circles({{{6.44949, 6.44949}, 6.44949}, {{1.55051, 1.55051}, 1.55051}});
  circles_through_point_tangent_to_two_lines({1, 3}, rising, falling);
  expect_circles({{{0, 10}, 7.071068}, {{0, 2}, 1.414214}});
  circles_tangent_to_two_lines_and_circle(x_axis, y_axis, circle(5, 4, 1));
  expect_circles({{{2.254033, 2.254033}, 2.254033},
                  {{17.745967, 17.745967}, 17.745967},
                  {{3.101021, 3.101021}, 3.101021},
                  {{12.898979, 12.898979}, 12.898979}});
  circles_tangent_to_two_lines_and_circle(rising, falling, circle(1, 6, 1));
  expect_circles(
      {{{0, 16.914994}, 11.960707}, {{0, 4.256578}, 3.009855}, {{0, 23.803685}, 16.831747}, {{0, 3.024742}, 2.138815}});
  circles_tangent_to_line_and_two_circles(x_axis, circle(0, 3, 1), circle(5, 4, 2));
  expect_circles({{{2.9, 4.1025}, 4.1025},
                  {{4.169048, 3.17262}, 3.17262},
                  {{15.830952, 32.32738}, 32.32738},
                  {{-22.247449, 62.868622}, 62.868622},
                  {{2.247449, 1.631378}, 1.631378},
                  {{-6.070714, 11.213393}, 11.213393},
                  {{1.070714, 2.286607}, 2.286607}});
  circles_tangent_to_line_and_two_circles(x_axis, circle(-4, 3, 1), circle(4, 3, 1));
  expect_circles({{{0, 6}, 6},
                  {{1.045549, 4.182195}, 4.182195},
                  {{22.954451, 91.817805}, 91.817805},
                  {{0, 3}, 3},
                  {{-22.954451, 91.817805}, 91.817805},
                  {{-1.045549, 4.182195}, 4.182195}});
  circles_tangent_to_three_circles(circle(0, 0, 1), circle(10, 0, 1), circle(5, 10, 2));
  expect_circles({{{5, 4.363636}, 7.636364},
                  {{5, 3.111111}, 4.888889},
                  {{6.433806, 5.033806}, 7.169031},
                  {{3.879237, 2.479237}, 5.603814},
                  {{5, 5.538462}, 6.461538},
                  {{5, 1.714286}, 6.285714},
                  {{6.120763, 2.479237}, 5.603814},
                  {{3.566194, 5.033806}, 7.169031}});
  circles_tangent_to_three_circles(circle(0, 0, 1), circle(4, 0, 1), circle(0, 4, 1));
  expect_circles({{{2, 2}, 3.828427},
                  {{2, 2}, 1.828427},
                  {{5.12132, 5.12132}, 6.242641},
                  {{0.87868, 0.87868}, 2.242641},
                  {{2, 3.527525}, 3.05505},
                  {{2, 0.472475}, 3.05505},
                  {{3.527525, 2}, 3.05505},
                  {{0.472475, 2}, 3.05505}});
  circles_tangent_to_three_circles(circle(0, 0, 1), circle(10, 1, 2), circle(4, 9, 3));
  expect_circles({{{5.24656, 4.349281}, 7.814883},
                  {{4.299343, 2.184213}, 3.822358},
                  {{6.616572, 5.337566}, 7.501097},
                  {{3.368961, 1.383953}, 4.642145},
                  {{5.613542, -0.499679}, 6.635737},
                  {{3.698498, 5.982008}, 6.033015},
                  {{6.47485, 0.838096}, 5.528866},
                  {{2.274743, 5.472697}, 6.926624}});
}

// Radii that differ by less than drawings can show, and circles that rest on a common line.
TEST(circles_of_three, touch_circles_that_are_nearly_special) {
  const auto resting = [](double x, double radius, double angle) {
    return tarc{.centre = point_at(point_at({40, 7}, x, angle), radius, angle + pi / 2), .radius = radius};
  };
  for (double angle : {0.0, 0.4, pi / 2, 3.0}) {
    const tarc a = resting(0, 1, angle), b = resting(5, 2, angle), c = resting(12, 3, angle);
    circles_tangent_to_three_circles(a, b, c);
    EXPECT_EQ(geo_circles.count(), 7);
    for (const tarc& found : geo_circles) EXPECT_LT(std::max({gap(found, a), gap(found, b), gap(found, c)}), 1e-9);
  }
  for (double more : {1e-6, 3e-5, 1e-4, 0.01}) {
    const tarc a = circle(0, 0, 5), b = circle(30, 2, 5 + more), c = circle(9, 25, 5 + 2 * more);
    circles_tangent_to_three_circles(a, b, c);
    EXPECT_EQ(geo_circles.count(), 8);
    for (const tarc& found : geo_circles)
      EXPECT_LT(std::max({gap(found, a), gap(found, b), gap(found, c)}), geo_tolerance);
  }
}

TEST(circles_of_three, a_point_on_the_line_leaves_one_circle) {
  for (double slope : {1.0, 1e-2, 1e-4, 1e-6, 0.0}) {
    const tpoint a{1000.3, 500.7}, b = point_at(a, 40, slope);
    const tline line{a.x, a.y, 2};
    circles_through_two_points_tangent_to_line(a, b, line);
    ASSERT_EQ(geo_circles.count(), 1) << slope;
    EXPECT_LT(std::max({gap(geo_circles[0], a), gap(geo_circles[0], b), gap(geo_circles[0], line)}), 1e-9);
  }
}

TEST(circles_of_three, tell_why_there_is_none) {
  const tline x_axis{0, 0, 0}, y_axis{0, 0, pi / 2}, above{0, 1, 0};
  const tarc tiny = circle(5, 5, 0.8e-5), small = circle(5, 5, 1.2e-5), inner = circle(0, 0, 1),
             outer = circle(0, 0, 3);
  expect_answer(geo_circles, 280, 0, [] { circle_through_three_points({0, 0}, {1, 1}, {3, 3}); });
  expect_answer(geo_circles, 280, 0, [] { circle_through_three_points({0, 0}, {1, 1}, {0, 0}); });
  expect_answer(geo_circles, 281, 0, [&] { circles_tangent_to_three_lines(x_axis, x_axis, y_axis); });
  expect_answer(geo_circles, 0, 2, [&] { circles_tangent_to_three_lines(x_axis, above, y_axis); });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_two_points_tangent_to_line({0, 1}, {0, -1}, x_axis); });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_two_points_tangent_to_line({0, 1}, {0.8e-5, 1}, x_axis); });
  expect_answer(geo_circles, untouched, 1, [&] { circles_through_two_points_tangent_to_line({0, 1}, {3, 1}, x_axis); });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_two_points_tangent_to_circle({0, 1}, {3, 1}, tiny); });
  expect_answer(geo_circles, 290, 0, [&] {
    circles_through_two_points_tangent_to_circle({0, 1}, {3, 1}, circle(5, 5, -1));
  });
  expect_answer(geo_circles, untouched, 2, [&] {
    circles_through_two_points_tangent_to_circle({0, 1}, {3, 1}, small);
  });
  expect_answer(geo_circles, 290, 0, [&] {
    circles_through_point_tangent_to_line_and_circle({0, 1}, x_axis, circle(0, -5, 1));
  });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_point_tangent_to_two_circles({0, 1}, tiny, inner); });
  expect_answer(geo_circles, 0, 4, [&] { circles_through_point_tangent_to_two_circles({2, 0}, inner, outer); });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_point_tangent_to_two_lines({0, 1}, x_axis, x_axis); });
  expect_answer(geo_circles, 290, 0, [&] { circles_through_point_tangent_to_two_lines({0, 2}, x_axis, above); });
  expect_answer(geo_circles, 290, 0, [&] { circles_tangent_to_two_lines_and_circle(x_axis, above, circle(0, 5, 1)); });
  expect_answer(geo_circles, 290, 0, [&] { circles_tangent_to_line_and_two_circles({0, 9, 0}, inner, outer); });
  expect_answer(geo_circles, 290, 0, [&] { circles_tangent_to_three_circles(inner, outer, tiny); });
}

}  // namespace
}  // namespace kv
