// Which milling commands the selection allows.
#include "cam/milling/milling_commands.hpp"
#include "common/records/milling.hpp"
#include "shell/window/menu_state.hpp"

namespace kv {
namespace {

tmilling_selection selection_of(const tmenu_facts& facts) {
  const tobject_census& c = facts.census;
  const int other_machinings = c.wire_edm.machinings.selected + c.lathe.machinings.selected;
  const int other_paths = c.wire_edm.paths.selected + c.lathe.paths.selected;
  return {.contours = c.paths.selected,
          .tool_change =
              c.milling.paths.selected + c.milling.machinings.selected >= 1 && other_paths + other_machinings == 0,
          .tool_edit = c.milling.machinings.selected == 1 && other_machinings == 0,
          .fixed_cycle = c.ordered_circles.selected + c.cycle_points.selected + c.cycles.selected == 1,
          .holes_and_threads = facts.marked_construction.contains(trcir),
          .facing = c.one_milling == uf_facear,
          .slot = c.one_milling == uf_canal,
          .profile = c.one_milling == uf_perfil,
          .pocket = c.one_milling == uf_pock,
          .hole = c.one_milling == uf_macro_furo,
          .thread = c.one_milling == uf_macro_rosca};
}

bool fits_selection(const tmenu_facts& facts, int id) {
  return milling_command_set(selection_of(facts)).contains(static_cast<tcom_fre>(id - 3000));
}

const tmenu_rules rules{{3000 + cf_facear, 3000 + cf_biblio, fits_selection}};

}  // namespace
}  // namespace kv
