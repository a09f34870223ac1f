#pragma once
// Files that several programs of the system share. Every call answers with a message number, 0 = success.
#include "platform/base/faults.hpp"
#include "platform/base/path.hpp"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace kv {

// Results that callers have an answer to; the others are only shown.

// The message number of an errno value.
int file_result(int errno_value);

enum class topen {
  read,        // others may read too
  read_held,   // reads even what another program holds, such as an open drawing, and holds nothing itself
  read_write,  // the file must exist; it is held alone
  create,      // made new or emptied; held alone
};

// A file held against the other programs of the system, and every other tfile, while it is open. The first error is
// kept: after it nothing more is read or written, and every call answers with it.
class tfile {
 public:
  tfile();
  ~tfile();  // closes; whoever writes calls close() and looks at its result
  tfile(tfile&&) noexcept;
  tfile& operator=(tfile&&) noexcept;

  // 5 when another program holds it for longer than so many milliseconds.
  int open(const tpath& path, topen mode, int patience = 0);
  bool is_open() const;
  const tpath& path() const;

  // Whether nothing is left to read. Loops over records ask here, since reading beyond the end is an error.
  bool at_end();
  // Reads exactly so many bytes; 100 when the file ends before.
  int read(std::span<unsigned char> bytes);
  // Reads up to so many bytes; the count is 0 at the end.
  std::size_t read_some(std::span<unsigned char> bytes);
  // The next line without its CR LF, LF or CR; false at the end.
  bool read_line(std::string& line);
  int write(std::span<const unsigned char> bytes);
  int write(std::string_view text);
  int append(std::string_view text);  // at the end of the file, whole or not at all

  std::int64_t size();
  std::int64_t position() const;
  int seek(std::int64_t position);
  int truncate();  // at the current position
  int flush();     // everything stands on the disk afterwards
  int close();

  // The first error since the file was opened.
  int result() const;

  // Any record without pointers, whole.
  template <class T>
  int read_record(T& record) {
    static_assert(std::is_trivially_copyable_v<T>);
    return read({reinterpret_cast<unsigned char*>(&record), sizeof record});
  }
  template <class T>
  int write_record(const T& record) {
    static_assert(std::is_trivially_copyable_v<T>);
    return write({reinterpret_cast<const unsigned char*>(&record), sizeof record});
  }

 private:
  struct tstate;
  std::unique_ptr<tstate> state_;
  friend class tfile_replacement;
};

// Writes a new version beside a file and puts it in the old one's place at the end. Until then, and after any
// failure, the old file stands untouched. A file that another program holds is not replaced: 5. Where there was no old
// file, one that appears meanwhile is not replaced either: 80.
class tfile_replacement {
 public:
  explicit tfile_replacement(const tpath& target, int patience = 0);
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

// Programs that read or replace the same small file take turns; only one that is held for long gives 5.
int read_whole_file(const tpath& path, std::string& bytes);
int replace_whole_file(const tpath& path, std::string_view bytes);
// Replaces a file by what `change` makes of its bytes, so that nobody else's change is lost; a missing file is empty.
int change_whole_file(const tpath& path, const std::function<void(std::string& bytes)>& change);

// A file that another program holds, or that is write-protected, is neither erased nor renamed: 5.
int erase_file(const tpath& path);
int rename_file(const tpath& from, const tpath& to);  // replaces nothing: 80 when the name is taken
int copy_file(const tpath& from, const tpath& to);    // replaces an older copy safely
int copy_rest(tfile& from, tfile& to);                // everything behind the position of the first
int make_folder(const tpath& folder);                 // with the folders above it

}  // namespace kv
