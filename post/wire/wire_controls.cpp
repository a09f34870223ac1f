#include "post/wire/wire_controls.hpp"

#include "common/text/expression.hpp"
#include "common/text/numbers.hpp"

#include <algorithm>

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

int tstepped_field::value(const tdialog& dialog) const { return text_to_int(dialog.text(field)).value_or(0); }

void tstepped_field::load(tdialog& dialog, const tregistry_key& key) const {
  show(dialog, key.read_int(setting, usual));
}

void tstepped_field::save(const tdialog& dialog, tregistry_key& key) const { key.write_int(setting, value(dialog)); }

void tstepped_field::clicked(tdialog& dialog, int id) const {
  if (id != field + 1 && id != field + 2) return;
  show(dialog, std::clamp(value(dialog), lowest, highest) + (id == field + 1 ? step : -step));
}

void tstepped_field::show(tdialog& dialog, int number) const {
  std::string text;
  append_integer(text, std::clamp(number, lowest, highest), digits);
  dialog.set_text(field, text);
}

}  // namespace kv
