#pragma once
// The lines of a text file from outside, which may be anything: no line takes more memory than its limit.
#include "platform/files/files.hpp"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

class tline_reader {
 public:
  // What a line has beyond the longest is dropped.
  explicit tline_reader(const tpath& path, std::size_t longest = 255);

  // Before the first line: if no line end follows within so many columns, each line is as many bytes.
  void expect_records(std::size_t columns);
  // Moves to the next line; false at the end and after an error. Lines end with CR LF, LF or CR, the file with its last
  // byte or with a Ctrl-Z in place of a line.
  bool next();
  std::string_view line() const { return line_; }
  bool at_end();  // no line follows
  int count() const { return count_; }
  int error() const { return error_; }  // of opening or reading

 private:
  bool fill();
  bool next_record();

  tfile file_;
  std::size_t longest_, record_columns_ = 0;
  std::vector<unsigned char> buffer_;
  std::string_view unread_;
  std::string line_;
  int count_ = 0, error_ = 0;
};

}  // namespace kv
