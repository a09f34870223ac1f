// Whole programs and reports of the ISO, Mazak-type, Fagor-type and Siemens-style lathes: of the sample jobs, and of
// one with what those lack. They were worked out apart from the machines: when one differs, find out who is right
// before touching it.
#include "post/tests/support/post_program.hpp"

#include <ostream>
#include <vector>

namespace kv {
namespace {

const std::string folder = "post/lathe/tests/expected/word_programs/";
const std::string sample = "samples/lathe.job", cycles = "samples/lathe_cycles.job", variants = folder + "variants.job";
constexpr std::string_view workshop = "post/lathe/tests/expected/workshop.ini";

// Operations whose cycles not every control has.
constexpr std::string_view inner_cone = "Rosca interna", two_starts = "Rosca M40x3 2 entradas",
                           rigid_tap = "Rosca com Macho 1", floating_tap = "Rosca com Macho 2",
                           three_starts = "Tres entradas", shallow_cone = "Cone raso";

struct tword_program {
  std::string file;  // begins with its machine
  std::string job;
  std::vector<int> checked = {};
  std::vector<std::string_view> refused = {};  // the file is of the job without these operations
  std::string_view ini = {};
};
void PrintTo(const tword_program& c, std::ostream* out) { *out << c.file; }

tpost_result run_without(const tword_program& c, const std::vector<std::string_view>& operations) {
  std::string job = bytes_of(source_file(c.job)), machine = c.file.substr(0, std::size("post_lathe_NN") - 1);
  for (std::string_view name : operations) {
    std::size_t first = job.find(std::string("operation text=\"").append(name).append("\""));
    job.erase(first, job.find('\n', job.find("\nend ", first) + 1) - first);
  }
  tpost_test test{.machine = machine};
  for (int id : c.checked) test.controls[id] = "1";
  if (!c.ini.empty()) test.ini = source_file(std::string(c.ini));
  return test.run(std::string_view(job));
}

class word_programs : public testing::TestWithParam<tword_program> {};

TEST_P(word_programs, are_as_expected) {
  const tword_program& c = GetParam();
  std::string expected = bytes_of(source_file(folder + c.file));
  tpost_result result = run_without(c, c.refused);
  ASSERT_EQ(result.error, 0);
  std::size_t scratch = result.report.find(" /") + 1;
  result.report.erase(scratch, result.report.find("part.kvr") - scratch);
  EXPECT_EQ(c.file.ends_with(".rel") ? result.report : result.program, expected);

  for (std::string_view operation : c.refused) {
    std::vector others = c.refused;
    std::erase(others, operation);
    tpost_result stopped = run_without(c, others);
    EXPECT_EQ(stopped.error, fault::no_such_cycle) << operation;
    EXPECT_EQ(stopped.operation, operation);
    EXPECT_TRUE(expected.starts_with(stopped.program)) << operation << " has written:\n" << stopped.program;
  }
}

const tword_program programs[] = {
    {"post_lathe_19_sample.cnc", sample},
    {"post_lathe_19_cycles.cnc", cycles, {126, 128}, {two_starts}},
    {"post_lathe_19_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 127, 128, 129, 130},
     {three_starts},
     workshop},
    {"post_lathe_14_sample.cnc", sample, {}, {inner_cone}},
    {"post_lathe_14_cycles.cnc", cycles, {124, 128, 130, 131, 133}},
    {"post_lathe_14_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 132},
     {three_starts, shallow_cone},
     workshop},
    {"post_lathe_16_sample.cnc", sample},
    {"post_lathe_16_sample_g630.cnc", sample, {125}},
    {"post_lathe_16_cycles.cnc", cycles},
    {"post_lathe_16_variants.cnc", variants, {120, 121, 122, 123, 124}, {}, workshop},
    {"post_lathe_20_sample.cnc", sample},
    {"post_lathe_20_cycles.cnc", cycles, {}, {two_starts}},
    {"post_lathe_20_variants.cnc", variants, {121, 122, 123, 124, 125, 126, 127}, {three_starts}, workshop},
    {"post_lathe_10_sample.cnc", sample},
    {"post_lathe_10_cycles.cnc", cycles, {126}, {two_starts}},
    {"post_lathe_10_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 127, 128, 129, 130},
     {three_starts},
     workshop},
    {"post_lathe_06_sample.cnc", sample},
    {"post_lathe_06_sample_g78.cnc", sample, {128, 129, 137}},
    {"post_lathe_06_cycles.cnc", cycles, {136}},
    {"post_lathe_06_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 130, 131, 133, 135},
     {},
     workshop},
    {"post_lathe_06_variants_g33.cnc", variants, {138}},
    {"post_lathe_06_cycles_driven.cnc", cycles, {132}},
    {"post_lathe_15_sample.cnc", sample},
    {"post_lathe_15_cycles.cnc", cycles, {132}},
    {"post_lathe_15_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 132},
     {},
     workshop},
    {"post_lathe_23_sample.cnc", sample},
    {"post_lathe_23_cycles.cnc", cycles, {}, {two_starts}},
    {"post_lathe_23_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127}, {three_starts}, workshop},
    {"post_lathe_18_sample.cnc", sample},
    {"post_lathe_18_cycles.cnc", cycles, {}, {two_starts}},
    {"post_lathe_18_variants.cnc", variants, {121, 122}, {three_starts}, workshop},
    {"post_lathe_22_sample.cnc", sample},
    {"post_lathe_22_cycles.cnc", cycles, {}, {two_starts}},
    {"post_lathe_22_variants.cnc", variants, {121, 122}, {three_starts}, workshop},
    {"post_lathe_08_sample.cnc", sample},
    {"post_lathe_08_cycles.cnc", cycles, {127, 131}},
    {"post_lathe_08_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 131},
     {},
     workshop},
    {"post_lathe_11_sample.cnc", sample},
    {"post_lathe_11_cycles.cnc", cycles, {131}, {two_starts}},
    {"post_lathe_11_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 131, 132},
     {three_starts},
     workshop},
    {"post_lathe_11_variants_legacy.cnc", variants, {123, 130}, {three_starts}},
    {"post_lathe_09_sample.cnc", sample},
    {"post_lathe_09_cycles.cnc", cycles, {}, {rigid_tap}},
    {"post_lathe_09_cycles_810.cnc", cycles, {122, 132}},
    {"post_lathe_09_variants.cnc",
     variants,
     {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 133, 134},
     {},
     workshop},
    {"post_lathe_09_variants_802c.cnc", variants, {123, 131}},
    {"post_lathe_21_sample.cnc", sample},
    {"post_lathe_21_variants.cnc", variants, {121, 122, 123, 124, 125, 126, 127, 128, 129}, {three_starts}, workshop},
    {"post_lathe_22_sample.rel", sample},
    {"post_lathe_08_sample.rel", sample},
    {"post_lathe_21_sample.rel", sample, {123}},
    {"post_lathe_15_cycles.rel", cycles},
};
INSTANTIATE_TEST_SUITE_P(lathes, word_programs, testing::ValuesIn(programs));

}  // namespace
}  // namespace kv
