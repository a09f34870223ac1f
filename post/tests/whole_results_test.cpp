#include "post/tests/whole_results.hpp"

namespace kv {
namespace {

tpath source(const std::string& file) { return tpath(std::string(KELVORANE_SOURCE "/").append(file)); }

TEST_P(whole_results, are_as_expected) {
  const twhole_result& c = GetParam();
  tpost_test test{.machine = c.machine, .controls = c.controls};
  if (!c.ini.empty()) test.ini = source(c.ini);
  tpost_result result = test.run(std::string_view(bytes_of(source(c.job))));
  EXPECT_EQ(result.error, 0);
  // The report names the document with its folder, another one in each run.
  std::size_t folder = result.report.find(": /") + 2;
  result.report.erase(folder, result.report.find("part.kvr") - folder);
  EXPECT_EQ(c.file.ends_with(".rel") ? result.report : result.program, bytes_of(source(c.file)));
}

}  // namespace
}  // namespace kv
