#include "post/engine/number_fields.hpp"

#include "common/text/format.hpp"

#include <cmath>

namespace kv {

double tnumber_field::value(const tdialog& dialog) const {
  const std::optional<double> typed = read(dialog.text(id));
  if (!typed) throw tpost_error{no_number, id};
  const double number = whole ? std::round(*typed) : *typed;
  if (!(number >= lowest && number <= highest)) throw tpost_error{fault::value_out_of_range, id};
  return number;
}

void tnumber_field::load(tdialog& dialog, const tregistry_key& key) const {
  dialog.set_text(id, whole ? int_to_str(key.read_int(setting, whole_number(usual)))
                            : real_to_str(key.read_real(setting, usual), decimals));
}

void tnumber_field::save(const tdialog& dialog, tregistry_key& key) const {
  if (whole) key.write_int(setting, whole_number(value(dialog)));
  else key.write_real(setting, value(dialog));
}

}  // namespace kv
