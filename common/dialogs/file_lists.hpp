#pragma once
// Files to choose from in a dialog.
#include "platform/dialogs/dialog.hpp"

#include <string>
#include <vector>

namespace kv {

// Shows file names, as list_names and list_program_files answer them, in a list or combo in place of what stood there.
void list_files_to_listbox(tdialog&, int id, const std::vector<std::string>& names);

}  // namespace kv
