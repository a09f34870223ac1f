#include "cam/paths/path_stretch.hpp"

#include "drawing/tests/elements.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(path_stretch, runs_from_the_first_point_to_the_second) {
  tdrawing_object path;
  path.set_elements(
      {line({-5, 0}, {0, 0}), line({0, 0}, {10, 0}), arc({10, 5}, -5, -pi / 2, pi / 2), line({10, 10}, {20, 10})});
  const struct {
    tpoint from, to;
    int elements;
    double length;
  } cases[] = {{{4, 0}, {13, 10}, 3, 9 + 5 * pi},
               {{13, 10}, {4, 0}, 3, 9 + 5 * pi},
               {{0, 0}, {5, 5}, 2, 10 + 2.5 * pi},
               {{10, 10}, {5, 5}, 1, 2.5 * pi},
               {{7, 0}, {2, 0}, 1, 5}};
  for (const auto& c : cases) {
    const auto stretch = extract_path_segment(path, c.from, c.to);
    ASSERT_TRUE(stretch);
    ASSERT_EQ(stretch->element_count(), c.elements);
    EXPECT_NEAR(contour_length(*stretch), c.length, 1e-9);
    EXPECT_TRUE(same_point(element_start_point(stretch->elements().front()), c.from));
    EXPECT_TRUE(same_point(element_end_point(stretch->elements().back()), c.to));
  }
  EXPECT_FALSE(extract_path_segment(path, {4, 0}, {15, 5}));
}

}  // namespace
}  // namespace kv
