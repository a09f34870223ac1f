#pragma once
// The lines of a file from outside that say something which its drawing lacks.
#include <string>
#include <string_view>

namespace kv {

struct tlost_lines {
  int count = 0;
  int first = 0;  // its number, from 1
  std::string text;
  int last = 0;

  // In the order of the file. A line counts once, however much of it is lost.
  void add(int number, std::string_view line) {
    if (number == last) return;
    if (count == 0) {
      first = number;
      text = line;
    }
    ++count;
    last = number;
  }
};

}  // namespace kv
