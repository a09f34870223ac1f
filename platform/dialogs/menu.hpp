#pragma once
// What a menu consists of, in one language.
#include <string>
#include <vector>

namespace kv {

// A command, a menu of its own when it has items, or a separating line when it has no text.
struct tmenu_item {
  int command = 0;
  std::string text;      // "&" marks the key, "&&" is the sign itself
  std::string shortcut;  // "ctrl+s", "f1"
  std::string picture;   // by name
  bool checked = false;
  std::vector<tmenu_item> items;
};
using tmenus = std::vector<tmenu_item>;

}  // namespace kv
