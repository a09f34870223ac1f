#pragma once
// What the export commands do around their writer.
#include "shell/files/file_dialogs.hpp"

#include <functional>
#include <string>

namespace kv {

// Asks for a file, proposing the drawing's name with the extension, and shows the error that `write` answers.
void run_export_command(tmain_window&, const tfile_filter&, const std::string& extension,
                        const std::function<int(const tpath&)>& write);

}  // namespace kv
