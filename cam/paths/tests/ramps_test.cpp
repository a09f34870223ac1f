#include "cam/paths/ramps.hpp"

#include "cam/tests/millings.hpp"
#include "drawing/kernel/closure.hpp"

namespace kv::milling_test {
namespace {

TEST(Ramps, GoToAndFroAndEndWhereThePathBegins) {
  const tmoves level{ramp_record({10, 0}, {0, 0}), line({0, 0}, {0, 5})};
  tmoves path = level;
  EXPECT_EQ(ramp_zigzag(path, 1, 2.5, std::atan(0.1)), 0);
  EXPECT_EQ(shown(path),
            "\nramp 5,0,1 > 0,0,0.5\nramp 0,0,0.5 > 10,0,-0.5\nramp 10,0,-0.5 > 0,0,-1.5\nline 0,0 > 0,5\n");
  for (const double angle : {0.0, 1e-9, -0.1}) EXPECT_EQ(ramp_zigzag(path = level, 1, 2.5, angle), 8) << angle;
}

TEST(Ramps, TakeTheLongestFreeWay) {
  tshop shop;
  const std::vector pocket{shop.contour(rectangle(100, 4))};
  EXPECT_EQ(shown(*find_ramp_direction(6, {30, 2}, pocket)), "ramp 100,2,0 > 30,2,0");
  EXPECT_FALSE(find_ramp_direction(70, {30, 2}, pocket));

  // From the boundary of a U, the way across its gap is the longest, but it isn't free.
  const std::vector u{
      shop.contour(polyline({{0, 0}, {100, 0}, {100, 9}, {95, 9}, {95, 2}, {5, 2}, {5, 9}, {0, 9}, {0, 0}}))};
  EXPECT_LT(element_start_point(*find_ramp_direction(1, {5, 6}, u)).x, 5.001);

  // Nor is the way from one horn of a crescent to the other, whichever of the two walls is met first there.
  const tmoves crescent = polyline({{0, 0}, {50, -9}, {100, 0}, {50, -5}, {0, 0}});
  for (std::size_t start = 0; start < crescent.size(); ++start) {
    const auto ramp = find_ramp_direction(1, {0, 0}, std::vector{shop.contour(started_at(crescent, start))});
    EXPECT_LT(element_start_point(*ramp).y, -1) << start;
  }
}

TEST(CheckContours, PutsTheBoundaryFirstAndTurnsIslandsTheOtherWay) {
  tshop shop;
  for (const bool clockwise : {false, true}) {
    std::vector contours{shop.contour(rectangle(5, 5)), shop.contour(rectangle(50, 20))};
    EXPECT_EQ(check_contours(shop.construction(), clockwise, contours), 0);
    EXPECT_EQ(contours[0]->bounds().xmax, 50);
    EXPECT_EQ(is_closed_contour(*contours[0], twinding::sign), clockwise ? -1 : 1);
    EXPECT_EQ(is_closed_contour(*contours[1], twinding::sign), clockwise ? 1 : -1);
  }
  std::vector open{shop.contour(polyline({{0, 0}, {9, 0}, {9, 9}}))};
  EXPECT_EQ(check_contours(shop.construction(), false, open), 320);
  ASSERT_EQ(shop.construction().element_count(), 2);
  EXPECT_EQ(shop.construction().get_element(2).box(), (tbox{6, 6, 12, 12}));
}

}  // namespace
}  // namespace kv::milling_test
