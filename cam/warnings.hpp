#pragma once
// What an operator should look at, though the work is done.
#include <algorithm>
#include <vector>

namespace kv {

// Message numbers, each once, in the order in which they were found.
struct twarnings : std::vector<int> {
  twarnings(int number = 0) { add(number); }  // 0 is none

  void add(int number) {
    if (number != 0 && std::ranges::find(*this, number) == end()) push_back(number);
  }
  void add(const twarnings& others) {
    for (const int number : others) add(number);
  }
};

}  // namespace kv
