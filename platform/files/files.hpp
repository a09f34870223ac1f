#pragma once
// Files that several programs of the system share. Every call answers with a message number, 0 = success.
#include "platform/files/file.hpp"
#include "platform/files/file_replacement.hpp"
#include "platform/files/path.hpp"

#include <functional>
#include <string>
#include <string_view>

namespace kv {

// Programs that read or replace the same small file take turns; only one that is held for long gives 5.
int read_whole_file(const tpath& path, std::string& bytes);
int replace_whole_file(const tpath& path, std::string_view bytes, tlinks links = tlinks::replaced);
// Replaces a file by what `change` makes of its bytes, so that nobody else's change is lost; a missing file is empty.
int change_whole_file(const tpath& path, tlinks links, const std::function<void(std::string& bytes)>& change);
int change_whole_file(const tpath& path, tright right, const std::function<void(std::string& bytes)>& change);
inline int change_whole_file(const tpath& path, const std::function<void(std::string& bytes)>& change) {
  return change_whole_file(path, tlinks::replaced, change);
}

// A file that another program holds, or that may not be written, is neither erased nor renamed: 5.
int erase_file(const tpath& path, tright right = tright::file);
int rename_file(const tpath& from, const tpath& to, tright right = tright::file);  // 80 when the name is taken
int copy_file(const tpath& from, const tpath& to);                                 // replaces an older copy safely
int copy_rest(tfile& from, tfile& to);  // everything behind the position of the first
int make_folder(const tpath& folder);   // with the folders above it

}  // namespace kv
