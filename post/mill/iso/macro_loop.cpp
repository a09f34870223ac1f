#include "post/mill/iso/macro_loop.hpp"

#include "common/text/format.hpp"

#include <string>

namespace kv {
namespace {

std::string in_brackets(const std::string& sum, std::string_view brackets) {
  return brackets.empty() ? sum : brackets[0] + sum + brackets[1];
}

}  // namespace

tdepth_loop macro_loop(const tmacro_form& form) {
  auto variable = [&](int i) { return std::string("#").append(int_to_str(form.first_variable + i)); };
  std::string level = variable(0), step = variable(1), bottom = variable(2), approach = variable(3);
  return {.start = level + "=@ \n" + step + "=@ \n" + bottom + "=@ ",
          .approach = approach + "=" + in_brackets("@+" + level, form.sum_brackets),
          .next_level = level + "=" + in_brackets(level + "-" + step, form.sum_brackets),
          .at_approach = approach,
          .at_level = level + " ",
          .above_level = {in_brackets(level + "+@", form.word_brackets) + " "},
          .again = std::string(form.again)};
}

}  // namespace kv
