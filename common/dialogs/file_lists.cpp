#include "common/dialogs/file_lists.hpp"

#include "platform/base/letters.hpp"
#include "platform/files/path.hpp"

#include <algorithm>

namespace kv {

void list_files_to_listbox(tdialog& dialog, int id, const std::vector<std::string>& names) {
  dialog.clear_entries(id);
  for (const std::string& name : names) dialog.add_entry(id, tpath(name).text());
}

int find_file_name(std::span<const std::string> names, std::string_view name) {
  auto found = std::ranges::find(names, name);
  if (found == names.end()) found = std::ranges::find(names, common_form(name), common_form);
  return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

}  // namespace kv
