#include "common/dialogs/file_lists.hpp"

#include "platform/base/path.hpp"

namespace kv {

void list_files_to_listbox(tdialog& dialog, int id, const std::vector<std::string>& names) {
  dialog.clear_entries(id);
  for (const std::string& name : names) dialog.add_entry(id, tpath(name).text());
}

}  // namespace kv
