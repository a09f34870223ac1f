#include "exchange/tests/drawings.hpp"
#include "exchange/trajectory/trj_reader.hpp"

#include <array>
#include <cmath>

namespace kv {
namespace {

std::string record(char kind, const std::array<double, 5>& values) {
  return std::string{'x', kind} + std::string(reinterpret_cast<const char*>(values.data()), sizeof values);
}

TEST(old_trajectory, what_stands_before_an_error_stays) {
  const tscratch scratch;
  const std::string sound =
      record(1, {1, 2, NAN}) + record(4, {NAN}) + record(2, {0, 0, 5, 0, 0}) + record(3, {0, 0, pi / 2, 0, -2});
  const std::pair<std::string, int> endings[] = {{"", 0},
                                                 {record(1, {}).substr(1), 100},
                                                 {record(3, {0, 0, 0, 1, INFINITY}) + record(1, {}), 256},
                                                 {record(1, {1e200, 0}), 256}};
  for (const auto& [ending, error] : endings) {
    tdocument document;
    EXPECT_EQ(import_trj(document, scratch.file("old.trj", sound + ending)), error);
    EXPECT_EQ(in_words(document), "point 1 2; line 0 0 5 0; arc 0 2 to 2 0 r -2");
    expect_one_import(document);
  }
}

}  // namespace
}  // namespace kv
