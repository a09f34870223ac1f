#include "post/tests/support/whole_results.hpp"

#include <algorithm>

namespace kv {
namespace {

// The document stands there with its folder, another one in each run.
std::string without_folder(std::string text, std::string_view document) {
  std::size_t name = text.find(document), folder = text.find(" /") + 1;
  return name == std::string::npos ? text : text.erase(folder, name - folder);
}

std::string job_of(const twhole_result& c) {
  const std::string whole = bytes_of(source_file(c.job));
  std::string job;
  for (std::size_t start = 0, end = 0; start < whole.size(); start = end + 1) {
    end = std::min(whole.find("\n\n", start), whole.size());
    std::string_view paragraph = std::string_view(whole).substr(start, end + 1 - start);
    auto holds = [&](std::string_view text) { return paragraph.find(text) != std::string_view::npos; };
    if (std::ranges::none_of(c.without, holds)) job += paragraph;
  }
  return job;
}

// Some programs tell when they were written.
void hide_time_of_run(std::string& program, std::string_view expected) {
  constexpr std::string_view any_time = "DD/MM/YY HH:MM:SS";
  if (std::size_t at = expected.find(any_time); at < program.size()) program.replace(at, any_time.size(), any_time);
}

TEST_P(whole_results, are_as_expected) {
  const twhole_result& c = GetParam();
  tpost_test test{.machine = c.machine, .controls = c.controls};
  if (!c.ini.empty()) test.ini = source_file(c.ini);
  tpost_result result = test.run(job_of(c));
  EXPECT_EQ(result.error, 0);
  const std::string expected = bytes_of(source_file(c.file));
  hide_time_of_run(result.program, expected);
  EXPECT_EQ(
      c.file.ends_with(".rel") ? without_folder(result.report, "part.kvr") : without_folder(result.program, "PART.KVR"),
      expected);
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(whole_results);

}  // namespace
}  // namespace kv
