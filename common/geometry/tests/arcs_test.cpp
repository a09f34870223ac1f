#include "common/geometry/arcs.hpp"

#include "common/geometry/elements.hpp"
#include "common/geometry/tests/touching.hpp"

#include <functional>
#include <vector>

namespace kv {
namespace {

const tsegment across = segment_between({0, 0}, {10, 0}), up = segment_between({0, 0}, {0, 10});

struct tpassage {
  tpoint start, via, end;
};

void expect_passages(const std::vector<telement>& arcs, std::initializer_list<tpassage> expected) {
  ASSERT_EQ(arcs.size(), expected.size());
  for (std::size_t i = 0; const auto& [start, via, end] : expected) {
    const telement& e = arcs[i++];
    EXPECT_EQ(e, arc_element(e.arc()));
    expect_point(element_start_point(e), start, 1e-4);
    expect_point(element_end_point(e), end, 1e-4);
    EXPECT_TRUE(point_on_arc(via, e.arc()));
  }
}

// Short pieces of what touches a circle: where they touch it, or elsewhere.
struct tpieces {
  bool elsewhere = false;
  tsegment segment(const ttouching& t) const {
    const tpoint middle = point_at(t.point, elsewhere ? 30 : 0, t.line.angle);
    return segment_between(point_at(middle, -0.1, t.line.angle), point_at(middle, 0.1, t.line.angle));
  }
  tarc arc(const ttouching& t) const {
    const double angle = direction_from(t.circle.centre, t.point) + (elsewhere ? pi : 0), half = 0.1 / t.circle.radius;
    return {t.circle.centre, normalize_angle(angle + half), normalize_angle(angle - half), -t.circle.radius};
  }
};

TEST(arcs, join_the_touching_points_of_elements) {
  trandom random;
  for (int i = 0; i < 500; ++i) {
    const tarc c = random.any_circle();
    const auto touching = random.touching(c);
    const auto& [a, b, d] = touching;
    const tpoint p = a.point, q = b.point, r = d.point;
    const double radius = c.radius;
    const tarc first_to_second{c.centre, direction_from(c.centre, p), direction_from(c.centre, q), radius};
    const tpoint between = element_midpoint(arc_element(first_to_second)), opposite = 2 * c.centre - between;
    const std::initializer_list<tpassage> both_ways{{p, between, q}, {p, opposite, q}};
    const std::initializer_list<tpassage> through_each{{p, q, r}, {p, r, q}, {q, p, r}};
    const std::initializer_list<tpassage> through_each_of_triangle{{p, r, q}, {p, q, r}, {q, p, r}};

    for (const auto& [elsewhere, extend] : {std::pair{false, false}, {true, false}, {true, true}}) {
      const tpieces of{elsewhere};
      const tsegment k = of.segment(a), l = of.segment(b), m = of.segment(d);
      const tarc u = of.arc(a), v = of.arc(b), w = of.arc(d);
      const bool x = extend;
      const struct {
        std::function<void()> construct;
        const std::initializer_list<tpassage>& expected;
      } cases[] = {
          {[&] { fillet_arcs_between_segments(k, l, radius, x, x); }, both_ways},
          {[&] { fillet_arcs_between_arcs(u, v, radius, x, x); }, both_ways},
          {[&] { fillet_arcs_between_segment_and_arc(k, v, radius, x, x); }, both_ways},
          {[&] { arcs_of_radius_through_point_tangent_to_segment(p, l, radius, x); }, both_ways},
          {[&] { arcs_of_radius_through_point_tangent_to_arc(p, v, radius, x); }, both_ways},
          {[&] { arcs_through_two_points_tangent_to_segment(p, q, m, x); }, through_each},
          {[&] { arcs_through_two_points_tangent_to_arc(p, q, w, x); }, through_each},
          {[&] { arcs_through_point_tangent_to_segment_and_arc(p, l, w, x, x); }, through_each},
          {[&] { arcs_through_point_tangent_to_two_arcs(p, v, w, x, x); }, through_each},
          {[&] { arcs_through_point_tangent_to_two_segments(p, l, m, x, x); }, through_each},
          {[&] { arcs_tangent_to_two_segments_and_arc(k, l, w, x, x, x); }, through_each},
          {[&] { arcs_tangent_to_segment_and_two_arcs(k, v, w, x, x, x); }, through_each},
          {[&] { arcs_tangent_to_three_arcs(u, v, w, x, x, x); }, through_each},
          {[&] { arc_tangent_to_three_segments(k, l, m, x, x, x); }, through_each_of_triangle},
      };
      for (int n = 0; const auto& [construct, expected] : cases) {
        SCOPED_TRACE(testing::Message() << "circle " << i << " case " << n++ << " elsewhere " << elsewhere);
        construct();
        EXPECT_EQ(geo_error == 0, !geo_construction.empty());
        std::vector<telement> on_circle;
        for (const telement& e : geo_construction)
          if (point_distance(e.arc().centre, c.centre) < 1e-3) on_circle.push_back(e);
        if (elsewhere && !extend) expect_passages(on_circle, {});
        else expect_passages(on_circle, expected);
      }
    }
  }
}

TEST(arcs, run_as_their_points_ask) {
  arc_through_three_points({10, 0}, {0, 10}, {-10, 0});
  expect_arcs({{{0, 0}, 0, pi, 10}});
  arc_through_three_points({10, 0}, {0, -10}, {-10, 0});
  expect_arcs({{{0, 0}, 0, pi, -10}});

  const double r = std::sqrt(50);
  arcs_through_two_points_with_angle({0, 0}, {10, 0}, pi / 2);
  expect_arcs({{{5, 5}, -3 * pi / 4, -pi / 4, r},
               {{5, 5}, -3 * pi / 4, -pi / 4, -r},
               {{5, -5}, 3 * pi / 4, pi / 4, r},
               {{5, -5}, 3 * pi / 4, pi / 4, -r}});
  arcs_through_two_points_with_radius({0, 0}, {10, 0}, 5);
  expect_arcs({{{5, 0}, pi, 0, 5}, {{5, 0}, pi, 0, -5}});

  fillet_arcs_between_segments(across, up, 2, false, false);
  expect_arcs({{{2, 2}, -pi / 2, pi, 2}, {{2, 2}, -pi / 2, pi, -2}});
  fillet_arcs_between_segments(across, up, 2, true, true);
  EXPECT_EQ(geo_construction.count(), 8);
}

TEST(arcs, with_points_that_coincide) {
  // Half a circle around the one point.
  arcs_of_radius_through_point_tangent_to_segment({4, 0}, across, 2, false);
  expect_arcs({{{4, -2}, 0, pi, 2}, {{4, 2}, pi, 0, 2}});
  const tarc left{{-5, 0}, -0.5, 0.5, 5}, right{{5, 0}, 2.6, -2.6, 5};
  fillet_arcs_between_arcs(left, right, 2, false, false);
  expect_arcs({{{2, 0}, pi / 2, -pi / 2, 2}, {{-2, 0}, -pi / 2, pi / 2, 2}});
  // No arc from a point to itself.
  arcs_through_two_points_tangent_to_segment({4, 0}, {6, 2}, across, false);
  expect_arcs({{{4, 2}, -pi / 2, 0, 2}, {{4, 2}, 0, -pi / 2, 2}});
}

TEST(arcs, tell_why_there_is_none) {
  const tarc far = circle(50, 50, 1);
  expect_answer(geo_construction, 280, 0, [] { arc_through_three_points({0, 0}, {1, 1}, {2, 2}); });
  expect_answer(geo_construction, 290, 0, [] { arcs_through_two_points_with_angle({0, 0}, {10, 0}, 0); });
  expect_answer(geo_construction, 280, 0, [] { arcs_through_two_points_with_angle({1, 1}, {1, 1}, 1); });
  expect_answer(geo_construction, 297, 0, [] { arcs_through_two_points_with_radius({0, 0}, {10, 0}, 4); });
  expect_answer(geo_construction, 281, 0, [] { fillet_arcs_between_segments(across, across, 1, true, true); });
  expect_answer(geo_construction, 290, 0, [] { fillet_arcs_between_segments(across, up, 11, false, false); });
  expect_answer(geo_construction, 287, 0, [&] { fillet_arcs_between_arcs(far, circle(0, 0, 1), 2, true, true); });
  expect_answer(geo_construction, 289, 0, [&] { fillet_arcs_between_segment_and_arc(across, far, 2, true, true); });
  expect_answer(geo_construction, 286, 0, [] {
    arcs_of_radius_through_point_tangent_to_segment({0, 5}, across, 2, true);
  });
  expect_answer(geo_construction, 288, 0, [&] { arcs_of_radius_through_point_tangent_to_arc({0, 5}, far, 2, true); });
  expect_answer(geo_construction, 290, 0, [] {
    arcs_through_two_points_tangent_to_segment({0, 5}, {0, -5}, across, true);
  });
  expect_answer(geo_construction, 281, 0, [] { arc_tangent_to_three_segments(across, across, up, true, true, true); });
}

}  // namespace
}  // namespace kv
