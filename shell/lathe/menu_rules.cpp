// Which turning commands the selection allows.
#include "common/records/lathe.hpp"
#include "shell/lathe/lathe_commands.hpp"
#include "shell/window/menu_state.hpp"

namespace kv {
namespace {

bool fits_selection(const tmenu_facts& facts, int id) {
  const int paths = facts.census.paths.selected;
  const auto one = facts.census.one_lathe.value_or(tobject_census::tlathe_operation{});
  switch (id - lathe_commands) {
    case ct_edsobre:
      return paths == 1;
    case ct_desb_bar:
      return paths == 1 || (one.operation == ut_desb && one.one_contour);
    case ct_desb_irr:
      return paths == 2 || (one.operation == ut_desb && !one.one_contour);
    case ct_acab:
      return paths == 1 || one.operation == ut_acab;
    case ct_sang:
      return paths == 1 || one.operation == ut_sang;
    case ct_tecele:
    case ct_tecger:
      return one.operation >= ut_desb && one.operation <= ut_corte;
    default:
      return true;
  }
}

const tmenu_rules rules{{lathe_commands + ct_edsobre, lathe_commands + ct_bib_fer, fits_selection}};

}  // namespace
}  // namespace kv
