#pragma once
// Many things in a file can point to the same bytes. So that a small file can't take long or much memory, each reading
// of such bytes is paid for, from a stock that follows the file's size.
#include <cstdint>

namespace kv::dwg {

class tallowance {
 public:
  explicit tallowance(std::uint64_t bytes) : left_(bytes) {}

  std::uint64_t left() const { return left_; }
  // False, and nothing is spent, when less is left.
  [[nodiscard]] bool spend(std::uint64_t bytes) {
    if (bytes > left_) return false;
    left_ -= bytes;
    return true;
  }

 private:
  std::uint64_t left_;
};

}  // namespace kv::dwg
