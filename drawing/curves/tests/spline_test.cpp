#include "drawing/curves/spline.hpp"

#include "common/geometry/tests/near.hpp"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <vector>

namespace kv {
namespace {

const std::vector<tpoint3> arch{{0, 0, 0}, {10, 20, 1}, {30, 20, 2}, {40, 0, 3}};
const double sharp = std::sqrt(0.5);

std::vector<double> boundaries(const std::optional<tspline_curve>& curve) {
  return curve ? std::vector<double>(curve->boundaries().begin(), curve->boundaries().end()) : std::vector<double>();
}

tpoint direction_at(const tspline_curve& curve, double t) { return curve.tangent(t).value().plane(); }

// The full circle of radius 5 about (20, 0), as other systems define it.
struct tquarters {
  std::vector<tpoint3> points{{25, 0}, {25, 5}, {20, 5}, {15, 5}, {15, 0}, {15, -5}, {20, -5}, {25, -5}, {25, 0}};
  std::vector<double> weights{1, sharp, 1, sharp, 1, sharp, 1, sharp, 1};
  std::vector<double> knots{0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4};
};

TEST(Splines, OfFourControlPointsAreBezierCurves) {
  const auto curve = spline_init_nurbs(3, arch);
  ASSERT_TRUE(curve);
  EXPECT_EQ(boundaries(curve), (std::vector<double>{0, 1}));
  EXPECT_FALSE(curve->is_closed());
  for (double t : {0.0, 0.3, 1.0}) {
    const double u = 1 - t, b = 3 * u * u * t, c = 3 * u * t * t, d = t * t * t;
    expect_point(curve->eval(t).plane(), {10 * b + 30 * c + 40 * d, 20 * b + 20 * c});
    EXPECT_NEAR(curve->eval(t).z, b + 2 * c + 3 * d, exactly);
  }
  expect_point(direction_at(*curve, 0), {1 / std::sqrt(5.01), 2 / std::sqrt(5.01)});
}

TEST(Splines, TakeTheirKnotsInSeveralForms) {
  struct tcase {
    std::vector<double> knots, boundaries;
  };
  for (const auto& [knots, expected] : {tcase{{0, 0, 0, 0.25, 0.5, 0.5, 0.5}, {0, 0.5, 1}},
                                        {{0, 0, 0, 1, 2, 2, 2}, {0, 1, 2}},
                                        {{-2, -2, -2, -1, 2, 2, 2}, {0, 1, 4}},
                                        {{0, 0, 0, 1, 1, 1, 1}, {0, 1}},
                                        {{3, 4, 6}, {3, 4, 6}},
                                        {{}, {0, 1, 2}},
                                        {{0, 0, 0, 1, 0.5, 2, 2}, {}},
                                        {{0, 0, 1, 1}, {}},
                                        {{1, 1, 1, 1, 1, 1, 1}, {}}})
    EXPECT_EQ(boundaries(spline_init_nurbs(2, arch, knots)), expected);
}

TEST(Splines, KeepTheirShapeWhereControlPointsCoincide) {
  const std::vector<tpoint3> points{{0, 0}, {0, 0}, {10, 0}, {10, 10}};
  const auto curve = spline_init_nurbs(3, points);
  expect_point(curve->eval(0.5).plane(), {5, 1.25});
}

TEST(Splines, WithWeightsAreExactCircles) {
  const tquarters quarters;
  for (const bool closed : {false, true}) {
    const auto circle = spline_init_nurbs(2, quarters.points, quarters.knots, quarters.weights, closed);
    ASSERT_EQ(boundaries(circle), (std::vector<double>{0, 1, 2, 3, 4}));
    for (double t = 0; t <= 4; t += 0.19) {
      EXPECT_NEAR(point_distance(circle->eval(t).plane(), {20, 0}), 5, exactly);
      EXPECT_NEAR(dot(direction_at(*circle, t), circle->eval(t).plane() - tpoint{20, 0}), 0, exactly);
    }
    const auto bend = circle->curvature(0.7);
    ASSERT_TRUE(bend);
    EXPECT_NEAR(bend->radius, 5, exactly);
    expect_point(bend->centre, {20, 0});
    EXPECT_FALSE(circle->curvature(0)) << "it runs vertically there";
  }
  // The longer way round between the ends of a quarter.
  const std::vector<tpoint3> quarter{{5, 0}, {5, 5}, {0, 5}};
  const auto rest = spline_init_nurbs(2, quarter, {}, std::vector<double>{1, -sharp, 1});
  ASSERT_TRUE(rest);
  expect_point(rest->eval(0.5).plane(), {-5 * sharp, -5 * sharp});
  const std::vector<double> equal(4, 7);
  EXPECT_EQ(spline_init_nurbs(3, arch, {}, equal)->eval(0.3), spline_init_nurbs(3, arch)->eval(0.3));
}

TEST(Splines, CloseSmoothly) {
  std::vector<tpoint3> points;
  for (int i = 0; i < 8; ++i) points.push_back({std::cos(i * pi / 4), std::sin(i * pi / 4)});
  std::vector<tpoint3> repeated = points;
  repeated.push_back({points[0].x + 0.0009, points[0].y});
  for (int degree = 1; degree <= 16; ++degree) {
    std::vector<double> even(9 + static_cast<std::size_t>(degree) + 1);
    for (std::size_t i = 0; i < even.size(); ++i) even[i] = 2 * static_cast<double>(i);
    for (const auto& curve :
         {spline_init_nurbs(degree, points, {}, {}, true), spline_init_nurbs(degree, repeated, {}, {}, true),
          spline_init_nurbs(degree, repeated, even, {}, true)}) {
      ASSERT_TRUE(curve && curve->is_closed());
      EXPECT_EQ(curve->piece_count(), 8);
      EXPECT_EQ(curve->t_start(), 0);
      expect_point(curve->eval(curve->t_end()).plane(), curve->eval(0).plane());
      if (degree > 1) expect_point(direction_at(*curve, curve->t_end()), direction_at(*curve, 0), 1e-7);
      for (const double t : curve->boundaries())
        EXPECT_NEAR(point_distance(curve->eval(t).plane(), {}), point_distance(curve->eval(0).plane(), {}), exactly);
    }
  }
}

TEST(Splines, PassThroughTheirFitPoints) {
  const std::vector<tpoint3> points{{0, 0, 5}, {3, 4, 5}, {10, 4, 6}, {12, -3, 6}, {20, 0, 5}};
  const tpoint3 up{0, 1, 0}, left{-1, 0, 0};
  for (std::size_t count = 2; count <= points.size(); ++count) {
    for (const bool starts : {false, true}) {
      for (const bool ends : {false, true}) {
        const auto curve =
            spline_init_fit(std::span(points).first(count), starts ? up : tpoint3{}, ends ? left : tpoint3{});
        ASSERT_TRUE(curve);
        const auto t = curve->boundaries();
        for (std::size_t i = 0; i < count; ++i) {
          expect_point(curve->eval(t[i]).plane(), points[i].plane());
          EXPECT_NEAR(curve->eval(t[i]).z, points[i].z, exactly);
        }
        for (std::size_t i = 1; i + 1 < count; ++i) {
          const tcurve_motion before = curve->motion(t[i]), behind = curve->motion(t[i], tside::behind);
          expect_point(before.velocity.plane(), behind.velocity.plane());
          // Quadratics have no freedom left for it.
          if (count > 3 || starts == ends) expect_point(before.acceleration.plane(), behind.acceleration.plane());
        }
        if (starts) expect_point(curve->motion(0).velocity.plane(), up.plane());
        if (ends) expect_point(curve->motion(curve->t_end()).velocity.plane(), left.plane());
      }
    }
  }
}

TEST(Splines, WithFreeEndsReproduceCubics) {
  std::vector<tpoint3> points;
  for (double x : {0.0, 1.0, 1.5, 4.0, 6.0}) points.push_back({x, 0, x * x * x - 5 * x});
  const auto line = spline_init_fit(std::vector<tpoint3>{{0, 0}, {6, 8}});
  expect_point(line->eval(2.5).plane(), {1.5, 2});
  const auto parabola = spline_init_fit(std::vector<tpoint3>{{-5, 0}, {0, 0}, {5, 0}});
  expect_point(parabola->eval(2.5).plane(), {-2.5, 0});
  // The third derivative goes on over the second and over the last point but one.
  const auto curve = spline_init_fit(points);
  const auto t = curve->boundaries();
  auto third = [&](std::size_t piece) {
    return (curve->motion(t[piece + 1]).acceleration.z - curve->motion(t[piece], tside::behind).acceleration.z) /
           (t[piece + 1] - t[piece]);
  };
  EXPECT_NEAR(third(0), third(1), exactly);
  EXPECT_NEAR(third(2), third(3), exactly);
}

TEST(Splines, GoOnFromGivenPieces) {
  const std::vector<double> boundaries_given{1, 3, 3, 4},
      coefficients{0, 1, 0, 2, 0, 0, 9, 9, 9, 9, 9, 9, 2, -1, 4, 0, 0, 0};
  const auto curve = spline_init_polynomial(1, boundaries_given, coefficients);
  EXPECT_EQ(boundaries(curve), (std::vector<double>{1, 3, 4}));
  expect_point(curve->eval(2).plane(), {1, 2});
  expect_point(curve->eval(4).plane(), {1, 4});
  expect_point(curve->motion(3).velocity.plane(), {1, 2});
  expect_point(curve->motion(3, tside::behind).velocity.plane(), {-1, 0});
}

TEST(Splines, AreNotBuiltFromDamagedData) {
  constexpr double none = std::numeric_limits<double>::quiet_NaN(), huge = std::numeric_limits<double>::max();
  const std::vector<tpoint3> broken{{0, 0}, {none, 1}, {2, 2}, {3, 3}}, far{{-huge, 0}, {huge, 1}, {-huge, 2}, {3, 3}};
  const std::vector<double> knots{0, 0, 0, 0, none, 1, 1, 1}, weights{1, 2, 1}, pole{1, -2, 1, 1};
  for (int degree : {-1, 0, 4, 17, std::numeric_limits<int>::max()}) EXPECT_FALSE(spline_init_nurbs(degree, arch));
  EXPECT_FALSE(spline_init_nurbs(3, {}));
  EXPECT_FALSE(spline_init_nurbs(3, std::vector<tpoint3>{{0, 0}, {5, 5}, {0, 0}}, {}, {}, true));
  EXPECT_FALSE(spline_init_nurbs(3, broken));
  EXPECT_FALSE(spline_init_nurbs(3, far));
  EXPECT_FALSE(spline_init_nurbs(3, arch, knots));
  EXPECT_FALSE(spline_init_nurbs(3, arch, {}, weights));
  EXPECT_FALSE(spline_init_nurbs(3, arch, {}, pole));
  EXPECT_FALSE(spline_init_fit(broken));
  EXPECT_FALSE(spline_init_fit(far));
  EXPECT_FALSE(spline_init_fit(std::span(arch).first(1)));
  EXPECT_FALSE(spline_init_fit(std::vector<tpoint3>{{0, 0}, {1, 1}, {1, 1.000001}, {2, 2}}));
  EXPECT_FALSE(spline_init_polynomial(17, std::vector<double>{0, 1}, std::vector<double>(54)));
  EXPECT_FALSE(spline_init_polynomial(1, std::vector<double>{0, 1}, std::vector<double>(5)));
  EXPECT_FALSE(spline_init_polynomial(1, std::vector<double>{1, 0}, std::vector<double>(6)));
}

}  // namespace
}  // namespace kv
