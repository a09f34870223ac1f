#pragma once
// A piece of a sequence, and what a wire-EDM machine must write for it or refuse.
#include "post/tests/support/post_program.hpp"

#include <ostream>

namespace kv {

struct tdialect_case {
  std::string_view name;
  int machine;
  tcontrol_values controls;
  std::string records;
  std::string_view expected;  // stands in the program, or names the place of the error
  int error = 0;
};
inline void PrintTo(const tdialect_case& c, std::ostream* out) { *out << c.machine << ", " << c.name; }

class wire_dialects : public testing::TestWithParam<tdialect_case> {};

// Pieces that the cases are made of.
const std::string operation = "operation text=Die\nheights height=0 second=30 closure=1 same_direction=yes\n";
const std::string left = " side=left register=1 offset=0.155 feed=4 technology=2\n",
                  lead = " feed=4 technology=2 lead=yes\n";
const std::string plain = operation + "pass side=none technology=2\n",
                  first_pass = operation + "pass count=2 entry_technology=7" + left;
const std::string die = "reference at=0,0\n" + first_pass + "line from=0,0 to=5,0" + lead + "line from=5,0 to=5,8" +
                        left + "arc centre=3,8 start=0 end=90 radius=2" + left + "line from=3,10 to=3,0" + lead +
                        "end\n";

}  // namespace kv
