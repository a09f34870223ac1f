#pragma once
// The operator's choice among the outline fonts of the machine.
#include "common/dialogs/ui.hpp"

#include <optional>
#include <string>

namespace kv {

struct tchosen_face {
  std::string name;
  int weight = 400;  // 700 is bold
  bool italic = false;
};
std::optional<tchosen_face> choose_face(tui&);

}  // namespace kv
