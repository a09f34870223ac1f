// Whole programs and reports. Those in expected/ were worked out by hand from what the machines are to write: when one
// differs, find out who is right before touching it.
#include "tests/support/post_program.hpp"

#include <ostream>

namespace kv {
namespace {

const std::string samples = KELVORANE_SOURCE "/samples/";
const std::string expected = KELVORANE_SOURCE "/post/mill/tests/expected/";

struct tcase {
  std::string_view file, machine;
  std::string job;
  tcontrol_values controls = {};
};
void PrintTo(const tcase& c, std::ostream* out) { *out << c.file; }

class whole_results : public testing::TestWithParam<tcase> {};

TEST_P(whole_results, are_as_expected) {
  const tcase& c = GetParam();
  tpost_result result =
      tpost_test{.machine = c.machine, .controls = c.controls}.run(std::string_view(bytes_of(tpath(c.job))));
  EXPECT_EQ(result.error, 0);
  // The report names the document with its folder, another one in each run.
  std::size_t folder = result.report.find(": /") + 2;
  result.report.erase(folder, result.report.find("part.kvr") - folder);
  EXPECT_EQ(c.file.ends_with(".rel") ? result.report : result.program, bytes_of(tpath(expected + std::string(c.file))));
}

INSTANTIATE_TEST_SUITE_P(
    posts, whole_results,
    testing::Values(
        tcase{"post_mill_04.cnc", "post_mill_04", samples + "milling.job"},
        tcase{"post_mill_04.rel", "post_mill_04", samples + "milling.job"},
        tcase{"post_mill_04_loops.cnc",
              "post_mill_04",
              samples + "milling.job",
              {{119, "3"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}}},
        tcase{"post_mill_04_axes.cnc", "post_mill_04", samples + "milling.job", {{117, "1"}, {120, "1"}, {123, "1"}}},
        tcase{"post_mill_12.cnc", "post_mill_12", samples + "milling.job"},
        tcase{"post_mill_24.cnc", "post_mill_24", samples + "milling.job"},
        tcase{"post_mill_24_options.cnc",
              "post_mill_24",
              samples + "milling.job",
              {{120, "1"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}}},
        // X wrapped, in increments
        tcase{"cylinder_04.cnc", "post_mill_04", expected + "cylinder.job", {{108, "20"}, {109, "1"}, {111, "1"}}},
        // Y wrapped on C, which turns the other way
        tcase{"cylinder_24.cnc",
              "post_mill_24",
              expected + "cylinder.job",
              {{106, "1"}, {107, "3"}, {108, "20"}, {109, "1"}, {110, "1"}, {124, "1"}}},
        tcase{"cylinder_24.rel",
              "post_mill_24",
              expected + "cylinder.job",
              {{106, "1"}, {107, "3"}, {108, "20"}, {109, "1"}, {110, "1"}, {124, "1"}}}));

}  // namespace
}  // namespace kv
