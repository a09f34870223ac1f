#pragma once
// New versions of files.
#include "platform/files/file.hpp"

namespace kv {

// What becomes of a symbolic link that has the name of the new version. Only a file that the operator opened himself,
// or may keep elsewhere, such as his settings, is written behind one: whatever lies beside somebody's drawing may lead
// anywhere.
enum class tlinks { replaced, followed };

// Writes a new version beside a file and puts it in the old one's place at the end. Until then, and after any
// failure, the old file stands untouched; only a server that stops between two renamings may leave both versions beside
// its place: 82. A file that another program holds, or that may not be written, is not replaced: 5. Where there was no
// old file, one that appears meanwhile is not replaced either: 80.
class tfile_replacement {
 public:
  explicit tfile_replacement(const tpath& target, tlinks links = tlinks::replaced, int patience = 0);
  tfile_replacement(const tpath& target, tright right, int patience = 0);
  // Who may read the original may read its copy, and nobody else.
  tfile_replacement(const tpath& target, const tfile& original);
  ~tfile_replacement();  // without commit() the new version is dropped
  tfile_replacement(const tfile_replacement&) = delete;
  tfile_replacement& operator=(const tfile_replacement&) = delete;

  int result() const;  // of holding the old file and making the new one
  tfile& file();       // the new version
  tfile& old_file();   // to read from; not open when there is none
  // Flushes and replaces. The new file stays open and held until file() is closed.
  int commit();

 private:
  struct tstate;
  std::unique_ptr<tstate> state_;
};

}  // namespace kv
