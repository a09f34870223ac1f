#include "cam/rings/merge_contours.hpp"

#include "cam/milling/pockets/tests/pockets.hpp"
#include "drawing/kernel/closure.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

double area_of(const tdrawing_object* contour) { return path_area(pieces_of(contour->elements())); }

TEST(merge_contours, joins_what_crosses_and_nothing_else) {
  const tmoves square = box_contour(0, 0, 10, 10);
  const tmoves bracket = outline({{{8, 1}}, {{14, 1}}, {{14, 9}}, {{8, 9}}, {{8, 7}}, {{12, 7}}, {{12, 3}}, {{8, 3}}});
  const struct {
    const char* name;
    tmoves second;
    bool keep_same_class, joined;
    std::vector<double> areas;
  } cases[] = {
      {"over a corner", box_contour(5, 5, 15, 15), false, true, {175}},
      {"with edges in line", box_contour(5, 0, 15, 10), false, true, {150}},
      {"through two corners", round_contour({10, 5}, 5), false, true, {100 + 12.5 * pi}},
      {"around a hole", bracket, false, true, {132}},
      {"and keeps the hole", bracket, true, true, {-8, 132}},
      {"the other way, right through", reversed(box_contour(3, -1, 5, 11)), false, true, {30, 50}},
      {"touching at a corner", box_contour(10, 10, 15, 15), false, false, {25, 100}},
      {"touching along an edge", box_contour(10, 2, 15, 4), false, false, {10, 100}},
      {"touching from inside", reversed(round_contour({5, 5}, 5)), false, false, {-25 * pi, 100}},
      {"apart", box_contour(11, 0, 12, 1), false, false, {1, 100}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    tdocument document;
    std::vector contours{&work_contour(document, square), &work_contour(document, c.second)};
    const tmerged merged = merge_contours(document, contours, {.direction = -1, .keep_same_class = c.keep_same_class});
    EXPECT_EQ(merged.error, 0);
    EXPECT_EQ(merged.joined, c.joined);
    ASSERT_EQ(contours.size(), c.areas.size());
    EXPECT_EQ(document.object_count(), 1 + std::ssize(contours));
    std::ranges::sort(contours, {}, area_of);
    for (std::size_t i = 0; i < contours.size(); ++i) {
      EXPECT_NEAR(area_of(contours[i]), c.areas[i], 1e-6);
      EXPECT_TRUE(is_closed_contour(*contours[i]));
      EXPECT_EQ(contours[i]->parameters.bytes[1], c.joined && c.areas[i] < 0);
    }
  }
}

TEST(merge_contours, goes_on_with_what_it_joined_and_leaves_the_first_ones_alone) {
  tdocument document;
  std::vector<tdrawing_object*> contours;
  for (const double x : {-3, 0, 8, 4}) contours.push_back(&work_contour(document, box_contour(x, x, x + 5, x + 5)));
  EXPECT_TRUE(merge_contours(document, contours, {.first_index = 1}).joined);
  ASSERT_EQ(contours.size(), 2U);
  EXPECT_NEAR(area_of(contours[0]), 25, 1e-9);
  EXPECT_NEAR(area_of(contours[1]), 73, 1e-9);
}

}  // namespace
}  // namespace kv
