#include "post/wire/wire_controls.hpp"

#include "common/text/expression.hpp"

namespace kv {
namespace {

constexpr int support_field = 104;

}  // namespace

tpost_controls wire_controls(std::string_view options) {
  return {.description = std::string("group @options\n").append(options),
          .load = [](tdialog& dialog, const tregistry_key&) { dialog.set_text(support_field, "0"); }};
}

double read_support(const tdialog& dialog) {
  constexpr double highest = 1000;
  tevaluation support = evaluate_expression(dialog.text(support_field));
  if (support.error == 0 && !(support.value >= 0 && support.value <= highest))
    support.error = fault::value_out_of_range;
  if (support.error != 0) throw tpost_error{support.error, support_field};
  return support.value;
}

}  // namespace kv
