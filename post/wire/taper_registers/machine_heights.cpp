#include "post/wire/taper_registers/machine_heights.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

#include <cmath>

namespace kv {
namespace {

struct theight_field {
  int id;
  const char* setting;
  float tmachine_heights::*height;
};
constexpr theight_field fields[] = {{110, "z1", &tmachine_heights::z1},
                                    {111, "z3", &tmachine_heights::z3},
                                    {112, "z4", &tmachine_heights::z4},
                                    {113, "z5", &tmachine_heights::z5}};

void load(tdialog& dialog, const tregistry_key& key) {
  for (const theight_field& field : fields) dialog.set_text(field.id, real_to_str(key.read_real(field.setting, 0), 3));
}

void save(const tdialog& dialog, tregistry_key& key) {
  for (const theight_field& field : fields) key.write_real(field.setting, read_real(dialog.text(field.id)).value_or(0));
}

}  // namespace

tpost_controls machine_height_controls() {
  return {.description = R"lines(group "Alturas da Máquina|Machine Heights|Alturas de la Máquina|Hauteurs de la Machine"
  edit 110 "Z1" width 12 unit "(mm)"
  edit 111 "Z3" width 12 unit "(mm)"
  edit 112 "Z4" width 12 unit "(mm)"
  edit 113 "Z5" width 12 unit "(mm)"
  check 126 "Z3, Z4, Z5"; check 127 "Z1"
)lines",
          .load = load,
          .save = save};
}

tmachine_heights read_machine_heights(const tdialog& dialog) {
  constexpr double beyond_any_machine = 1e9;
  tmachine_heights heights;
  for (const theight_field& field : fields) {
    std::optional<double> height = read_real(dialog.text(field.id));
    if (!height || !(std::fabs(*height) < beyond_any_machine)) throw tpost_error{fault::value_out_of_range, field.id};
    heights.*field.height = static_cast<float>(*height);
  }
  return heights;
}

}  // namespace kv
