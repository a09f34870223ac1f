#pragma once
// Files to choose from in a dialog.
#include "platform/dialogs/dialog.hpp"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Shows file names, as list_names and list_program_files answer them, in a list or combo in place of what stood there.
void list_files_to_listbox(tdialog&, int id, const std::vector<std::string>& names);
// The place of a file among them, else of one that differs only in letter case; -1 when there is none. Two names can
// look alike in the list, which lacks letters.
int find_file_name(std::span<const std::string> names, std::string_view name);

}  // namespace kv
