#include "post/lathe/lathe_controls.hpp"

#include "post/lathe/lathe_settings.hpp"

#include <algorithm>
#include <string>

namespace kv {
namespace {

void lathe_fill_sets(tdialog& dialog, const tini& ini) {
  dialog.clear_entries(choice_of_set);
  for (const std::string& set : lathe_load_sets(ini)) dialog.add_entry(choice_of_set, set);
  dialog.enable(choice_of_set, dialog.count(choice_of_set) > 0);
  dialog.select(choice_of_set, std::max(dialog.find_entry(choice_of_set, ini.text("Geral", "Ultimo")), 0));
}

void lathe_write_last_set(const tdialog& dialog, tini& ini) {
  if (dialog.selected(choice_of_set) >= 0) ini.set("Geral", "Ultimo", dialog.text(choice_of_set));
}

tpost_controls with_sets(std::string_view choice, std::string_view options) {
  return {.description = std::string("group @options\n").append(choice).append(options),
          .load_ini = lathe_fill_sets,
          .save_ini = lathe_write_last_set};
}

}  // namespace

tpost_controls lathe_controls(std::string_view options) {
  return with_sets("  row\n    check 120 @rotations_set\n    combo 110 width 16\n", options);
}

tpost_controls lathe_controls_without_ranges(std::string_view options) {
  return with_sets("  combo 110 @rotations_set width 16\n", options);
}

}  // namespace kv
