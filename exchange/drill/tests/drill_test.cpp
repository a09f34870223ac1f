#include "exchange/drill/drill_reader.hpp"
#include "exchange/tests/drawings.hpp"

namespace kv {
namespace {

TEST(drill_file, holes_have_the_diameter_of_their_tool) {
  const tscratch scratch;
  tdocument document;
  const tpath path =
      scratch.file("board.drl",
                   "M48\nT01C0.8F200\nT2C1.0\nT03c2\nX9Y9\n%\nX1Y1\nT01\nX10.0Y5.0\nx-2Y3\nX4y4\nX4\nY4\n"
                   "t02\nX2Y2\nT03\nX3Y3\nT01\nT1\nX5Y5\nM30\n");
  const tline_result result = import_drill(document, path);
  EXPECT_EQ(result.error, 0);
  EXPECT_EQ(result.lines, 21);
  EXPECT_EQ(in_words(document), "point 1 1; circle 10 5 r 0.4; circle -2 3 r 0.4; point 2 2; point 3 3; point 5 5");
  expect_one_import(document);
}

}  // namespace
}  // namespace kv
