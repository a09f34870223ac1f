#pragma once
// The commands of the milling menu, and which of them a selection allows.
#include "drawing/document/sets.hpp"

#include <cstdint>

namespace kv {

// The id of a command is 3000 more.
enum tcom_fre : std::uint8_t {
  cf_nulo,
  cf_facear,   // face milling
  cf_canal,    // slot
  cf_assoc,    // profile association
  cf_perfil,   // profile
  cf_pock,     // pocket
  cf_furo,     // macro for holes
  cf_rosca,    // macro for threads
  cf_ferram,   // machining data
  cf_edtferr,  // feed per element
  cf_cicfixo,  // fixed cycles
  cf_biblio    // tool library
};
using tmilling_commands = tset<tcom_fre, std::uint16_t>;

struct tmilling_selection {
  int contours = 0;
  bool tool_change = false, tool_edit = false, fixed_cycle = false, holes_and_threads = false;
  // An operation of that kind can be made again.
  bool facing = false, slot = false, profile = false, pocket = false, hole = false, thread = false;
};
tmilling_commands milling_command_set(const tmilling_selection& selection);

}  // namespace kv
