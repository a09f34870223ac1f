#pragma once
// Numbers as machine controls read them.
#include <cstdint>
#include <string>

namespace kv {

enum class tpoint_form {
  dropped,  // 10  12.5
  kept,     // 10. 12.5
  padded,   // 10.000 12.500
  absent    // 10000 12500
};

struct tnumber_form {
  int decimals = 3;
  tpoint_form point = tpoint_form::dropped;
  bool plus = false;  // +12.5
  char decimal_sign = '.';
};

// The nearest multiple of the last decimal, halves away from zero; 1.2345 gives 1235. Refuses what no machine can
// reach.
std::int64_t whole_steps(double value, int decimals);
double round_to(double value, int decimals);
// For speeds and feeds.
int whole_number(double value);

void append_number(std::string& text, double value, tnumber_form form);
// With "0" in front up to the width; never cut.
void append_integer(std::string& text, std::int64_t value, int width = 0);

}  // namespace kv
