#pragma once
// Whole programs and reports. Those in the folder expected/ of each kind were worked out by hand from what the machines
// are to write: when one differs, find out who is right before touching it.
//
// A kind of machine names its own in an INSTANTIATE_TEST_SUITE_P(KIND, whole_results, ...).
#include "post/tests/support/post_program.hpp"

#include <ostream>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// All paths begin at the root of the sources.
struct twhole_result {
  std::string file;  // a report when it ends with .rel
  std::string_view machine;
  std::string job;
  tcontrol_values controls = {};
  std::string ini = {};
  std::vector<std::string_view> without = {};  // paragraphs of the job that hold one of these are left out
};
inline void PrintTo(const twhole_result& c, std::ostream* out) { *out << c.file; }

class whole_results : public testing::TestWithParam<twhole_result> {};

}  // namespace kv
