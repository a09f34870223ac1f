#pragma once
// Small questions that several commands share.
#include "common/dialogs/ui.hpp"
#include "common/records/enumerations.hpp"
#include "drawing/document/sets.hpp"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace kv {

using tmachine_kinds = tset<tmaq, std::uint8_t>;
// Asks only when there are several. maq_nula when there is none, or the operator cancels.
tmaq choose_machine_kind(tui&, tmachine_kinds offered);

// Which layers of an imported drawing are wanted: a flag for each name; an empty name is no layer. None when cancelled.
std::optional<std::vector<bool>> choose_layers(tui&, std::span<const std::string> names);

struct tcomment_form {
  int help_context = 0;
  int room = 255;     // for the text and an end mark
  bool wrap = false;  // long lines come back broken
};
// False when cancelled; the text stays then.
bool edit_comment(tui&, std::string& text, const tcomment_form&);

}  // namespace kv
