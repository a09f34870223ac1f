#include "cam/milling/milling_commands.hpp"

#include <utility>

namespace kv {

tmilling_commands milling_command_set(const tmilling_selection& selection) {
  const std::pair<bool, tmilling_commands> allowed[] = {
      {true, {cf_biblio}},
      {selection.contours >= 1, {cf_facear, cf_canal, cf_assoc, cf_perfil, cf_pock}},
      {selection.facing, {cf_facear}},
      {selection.slot, {cf_canal}},
      {selection.profile, {cf_perfil}},
      {selection.pocket, {cf_pock}},
      {selection.hole, {cf_furo}},
      {selection.thread, {cf_rosca}},
      {selection.tool_change, {cf_ferram}},
      {selection.tool_edit, {cf_edtferr}},
      {selection.fixed_cycle, {cf_cicfixo}},
      {selection.holes_and_threads, {cf_furo, cf_rosca}},
  };
  tmilling_commands commands;
  for (const auto& [holds, more] : allowed)
    if (holds) commands |= more;
  return commands;
}

}  // namespace kv
