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
  for (std::string_view any_time : {"DD/MM/YY HH:MM:SS", "DD.MM.YY"})
    if (std::size_t at = expected.find(any_time); at < program.size()) program.replace(at, any_time.size(), any_time);
}

TEST_P(whole_results, are_as_expected) {
  const twhole_result& c = GetParam();
  tpost_result result = c.run();
  EXPECT_EQ(result.error, 0);
  const std::string expected = bytes_of(source_file(c.file));
  hide_time_of_run(result.program, expected);
  EXPECT_EQ(
      c.file.ends_with(".rel") ? without_folder(result.report, "part.kvr") : without_folder(result.program, "PART.KVR"),
      expected);
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(whole_results);

}  // namespace

twhole_result twhole_result::with(const tcontrol_values& values) const {
  twhole_result result = *this;
  for (const auto& [id, value] : values) result.controls[id] = value;
  return result;
}

twhole_result twhole_result::with_ini(std::string_view path) const {
  twhole_result result = *this;
  result.ini = path;
  return result;
}

twhole_result twhole_result::leaving_out(std::initializer_list<std::string_view> texts) const {
  twhole_result result = *this;
  result.without = texts;
  return result;
}

tpost_result twhole_result::run() const {
  tpost_test test{.machine = machine, .controls = controls};
  if (!ini.empty()) test.ini = source_file(ini);
  return test.run(job_of(*this));
}

twhole_result texpected_files::operator()(std::string_view file, std::string_view job,
                                          std::initializer_list<int> checked) const {
  const std::string_view name = file.substr(file.rfind('/') + 1);
  const std::size_t number_end = name.find_first_of("_.", name.find_first_of("0123456789"));
  twhole_result result{folder + std::string(file), std::string(name.substr(0, number_end)), std::string(job), controls};
  for (int id : checked) result.controls[id] = "1";
  return result;
}

}  // namespace kv
