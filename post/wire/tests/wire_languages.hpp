#pragma once
// Wire-EDM programs in the words that tests/support/control.hpp reads.
#include "post/wire/tests/wire_control.hpp"

namespace kv {

struct twire_line {
  std::string words;  // without comments and blanks
  double share = 0;   // how far up it is from the plane of X and Y to that of U and V
};
// Where a line tells both places of the wire in its own way, it has the words of the nearer one.
std::vector<twire_line> script_words(const std::string& program, double height);  // of a job script
std::vector<twire_line> as_iso_words(const std::string& program, const twire_dialect& dialect, double height);

}  // namespace kv
