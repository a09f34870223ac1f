#pragma once
// Whole programs and reports. Those in the folder expected/ of each kind were worked out by hand from what the machines
// are to write: when one differs, find out who is right before touching it.
//
// A kind of machine names its own so:
//   const texpected_files expected{"post/lathe/tests/expected/"};
//   const twhole_result results[] = {expected("post_lathe_13_front.cnc", "samples/lathe.job", {121}).with_ini(ini)};
//   INSTANTIATE_TEST_SUITE_P(lathes, whole_results, testing::ValuesIn(results));
#include "post/tests/support/post_program.hpp"

#include <initializer_list>
#include <ostream>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// All paths begin at the root of the sources.
struct twhole_result {
  std::string file;  // a report when it ends with .rel
  std::string machine, job;
  tcontrol_values controls = {};
  std::string ini = {};
  std::vector<std::string_view> without = {};  // paragraphs of the job that hold one of these are left out

  twhole_result with(const tcontrol_values& values) const;
  twhole_result with_ini(std::string_view path) const;
  twhole_result leaving_out(std::initializer_list<std::string_view> texts) const;
  tpost_result run() const;
};
inline void PrintTo(const twhole_result& c, std::ostream* out) { *out << c.file; }

// The name of each file begins with that of its machine.
struct texpected_files {
  std::string folder;
  tcontrol_values controls = {};  // for all of them

  twhole_result operator()(std::string_view file, std::string_view job, std::initializer_list<int> checked = {}) const;
};

class whole_results : public testing::TestWithParam<twhole_result> {};

}  // namespace kv
