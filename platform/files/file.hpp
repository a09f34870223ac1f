#pragma once
// An open file. Every call answers with a message number, 0 = success.
#include "platform/files/path.hpp"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace kv {

// Who may have a file erased, renamed or replaced.
enum class tright {
  file,  // whoever may write it
  // Whoever may do so in its folder, unless its owner has write-protected it. For what the program itself has made:
  // operators with accounts of their own can't write each other's files, but may share a folder.
  folder,
};

enum class topen {
  read,        // others may read too
  read_held,   // reads even what another program holds, such as an open drawing, and holds nothing itself
  read_write,  // the file must exist; it is held alone, though some mounts only let it be replaced, not written
  replace,     // the same, to be replaced by tright::folder
  create,      // made new or emptied, by tright::folder; held alone. It takes the place of a link
};

// Another as soon as the file is: its place on the disk, its length, and when it was changed. All 0 when there is none.
using tfile_stamp = std::array<std::int64_t, 6>;
tfile_stamp stamp_of(const tpath& path);

// A file held against the other programs of the system, and every other tfile, while it is open. The first error is
// kept: after it nothing more is read or written, and every call answers with it.
class tfile {
 public:
  tfile();
  ~tfile();  // closes; whoever writes calls close() and looks at its result
  tfile(tfile&&) noexcept;
  tfile& operator=(tfile&&) noexcept;

  // 5 when another program holds it for longer than so many milliseconds, or it is a folder, a pipe or a device.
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
  tfile_stamp stamp() const;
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
  explicit tfile(const tpath& name);  // still closed
  void adopt(int open_handle);        // to write
  int fail(int number);
  int handle() const;
};

}  // namespace kv
