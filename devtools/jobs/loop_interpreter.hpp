#pragma once
// Runs the loops that a milling program leaves to its control, so that the program can be compared with the one that
// holds every pass.
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// A block as the tool would run it: where it stands afterwards, in ten-thousandths of a millimetre, and whether by
// feed.
struct tstep {
  std::int64_t x = 0, y = 0, z = 0;
  bool rapid = false;

  friend bool operator==(const tstep&, const tstep&) = default;
};
void PrintTo(const tstep& step, std::ostream* out);  // for messages of tests

// Knows blocks of G, X, Y and Z words, G90 and G91, variables with their assignments, and conditional jumps to block
// numbers, in every language that loop_dialects.cpp translates. Throws std::runtime_error for a program that it can't
// follow or that doesn't end.
std::vector<tstep> run_loops(std::string_view program);

// A block as the control runs it: the values of its words, in ten-thousandths, and why it can't be read, if so.
struct trun_block {
  struct tword {
    char letter = 0;
    std::int64_t value = 0;
  };
  std::string_view text;
  std::vector<tword> words;
  std::string fault;
};
// All of them, in the order in which the control comes by.
void run_program(std::string_view program, const std::function<void(const trun_block&)>& take);

}  // namespace kv
