#pragma once
// Memory that runs out, to see what a command leaves behind then.
#include <cstddef>

namespace kv {

// While it lives, no block above a size can be had in this test program.
class tscarce_memory {
 public:
  explicit tscarce_memory(std::size_t largest_block);
  ~tscarce_memory();
  tscarce_memory(const tscarce_memory&) = delete;
  tscarce_memory& operator=(const tscarce_memory&) = delete;
};

}  // namespace kv
