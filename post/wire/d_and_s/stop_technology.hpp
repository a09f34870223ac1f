#pragma once
// What the name of a technology asks for at stop points.
#include <string_view>

namespace kv {

struct tstop_technology {
  // "CJ,1.5,2" or "CS": M69 in place of the operator's own stops, with P and B where they aren't 0.
  bool goes_on = false;
  double p = 0;
  int b = 0;
  bool with_m45 = false;  // the name, or what is left of it, is "M45"
};

tstop_technology read_stop_technology(std::string_view name, bool knows_m69);

}  // namespace kv
