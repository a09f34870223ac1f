#pragma once
// Depth loops that count in four numbered variables: level, step, bottom, and the end of the rapid plunge.
#include "post/mill/milling_table.hpp"

#include <string_view>

namespace kv {

struct tmacro_form {
  int first_variable = 1;
  std::string_view sum_brackets = "[]";   // round what a variable is set to; empty = none
  std::string_view word_brackets = "[]";  // round a sum behind Z
  std::string_view again = "IF [#1 GT #3+0.001] GOTO @ ";
};
tdepth_loop macro_loop(const tmacro_form& form = {});

}  // namespace kv
