#pragma once
// Reads the records of a sequence file, forwards and again from any place.
#include "common/records/telement.hpp"
#include "platform/files/files.hpp"
#include "post/engine/post_error.hpp"

#include <cstdint>

namespace kv {

class tsequence_reader {
 public:
  void open(const tpath& path) { check(file_.open(path, topen::read)); }

  bool at_end() { return file_.at_end(); }
  telement next() {
    telement record;
    check(file_.read_record(record));
    return record;
  }

  // The place of the record that next() reads, from 0.
  std::int64_t place() const { return file_.position() / std::int64_t{telement::size}; }
  void go_to(std::int64_t place) { check(file_.seek(place * std::int64_t{telement::size})); }

 private:
  static void check(int result) {
    if (result != 0) refuse(result);
  }

  tfile file_;
};

}  // namespace kv
