#pragma once
// What a program has loaded from a file, or saved there last, so that it doesn't replace somebody else's newer version
// unasked.
#include "platform/files/file.hpp"

#include <string_view>

namespace kv {

class tknown_content {
 public:
  void remember(tfile& file);  // all that stands in it; the position is its end afterwards
  void remember(std::string_view bytes);
  // Whether other bytes stand in the file by now. One that is gone, or can't be read, has none to lose.
  bool was_replaced_in(const tpath& file) const;

 private:
  std::uint64_t digest_ = 0;
  mutable tfile_stamp stamp_{};  // the file needn't be read while it has this one
};

}  // namespace kv
