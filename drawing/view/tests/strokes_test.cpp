#include "drawing/view/strokes.hpp"

#include "common/records/moves.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Strokes, OfPlungesAndRampsJoinTheirOwnEnds) {
  const tposition start{1, 2, 3}, end{4, 5, 6};
  for (const telement& move :
       {tspace_line{.start = start, .end = end}.record(), tramp{.start = start, .end = end}.record()}) {
    std::vector<tstroke> strokes;
    element_strokes(move, 0, true, strokes);
    ASSERT_EQ(strokes.size(), 1u);
    EXPECT_EQ(std::pair(strokes[0].start.point, strokes[0].start.z), std::pair(tpoint{1, 2}, 3.0));
    EXPECT_EQ(std::pair(strokes[0].end.point, strokes[0].end.z), std::pair(tpoint{4, 5}, 6.0));
  }
}

}  // namespace
}  // namespace kv
