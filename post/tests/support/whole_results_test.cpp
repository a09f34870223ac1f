#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

// The document stands there with its folder, another one in each run.
std::string without_folder(std::string text, std::string_view document) {
  std::size_t name = text.find(document), folder = text.find(" /") + 1;
  return name == std::string::npos ? text : text.erase(folder, name - folder);
}

TEST_P(whole_results, are_as_expected) {
  const twhole_result& c = GetParam();
  tpost_test test{.machine = c.machine, .controls = c.controls};
  if (!c.ini.empty()) test.ini = source_file(c.ini);
  tpost_result result = test.run(std::string_view(bytes_of(source_file(c.job))));
  EXPECT_EQ(result.error, 0);
  EXPECT_EQ(
      c.file.ends_with(".rel") ? without_folder(result.report, "part.kvr") : without_folder(result.program, "PART.KVR"),
      bytes_of(source_file(c.file)));
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(whole_results);

}  // namespace
}  // namespace kv
