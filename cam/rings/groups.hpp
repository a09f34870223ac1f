#pragma once
// Numbers that come to belong together.
#include <cstddef>
#include <numeric>
#include <vector>

namespace kv {

class tgroups {
 public:
  explicit tgroups(std::size_t count = 0) : leaders_(count) { std::iota(leaders_.begin(), leaders_.end(), 0); }
  std::size_t count() const { return leaders_.size(); }
  // The next number, on its own.
  std::size_t add() { return leaders_.emplace_back(leaders_.size()); }
  // The same for all of one group.
  std::size_t leader(std::size_t number) {
    while (leaders_[number] != number) number = leaders_[number] = leaders_[leaders_[number]];
    return number;
  }
  void unite(std::size_t a, std::size_t b) { leaders_[leader(a)] = leader(b); }

 private:
  std::vector<std::size_t> leaders_;
};

}  // namespace kv
