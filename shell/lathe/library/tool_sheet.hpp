#pragma once
// The fields of the library's dialog, which mean something else for each kind of tool.
#include "cam/lathe/tools/lathe_tool.hpp"
#include "common/dialogs/fields.hpp"

namespace kv::lathe_sheet {

enum {
  numbers = 120,
  second_register = 122,
  spindle_limit,
  first_cutting = 126,
  last_cutting = 131,
  first_measure = 133,
  last_measure = 137,
  centred,
  first_hand,
  second_hand,
  first_orientation,
  insert_list = 151,
  by_code = 155,
  by_drawing,
  diagram = 160,
};

// Those of the tool's kind; the list of inserts is none of them.
tfields fields(tlathe_library_tool&);
// Shows these with their captions and units, and the picture that explains the measures; hides the others.
void lay_out(tdialog&, tlathe_library_tool&, const tui_texts&, const tdisplay_units&);
// After a click on Center, a hand, an edge, an orientation or the kind of insert.
void take_choices(const tdialog&, tlathe_tool_data&);
void show_choices(tdialog&, const tlathe_tool_data&);

}  // namespace kv::lathe_sheet
