#pragma once
// Help on what the operator is doing goes by the mouse mode. A subsystem that knows better registers a rule:
//
//   const thelp_rule explains_constructions([](tmain_window& main) -> std::optional<int> { ... });
#include "shell/window/main_window.hpp"

#include <optional>

namespace kv {

struct thelp_rule {
  // Answers a help context, or none when it has nothing to say.
  explicit thelp_rule(std::optional<int> (*context)(tmain_window&));
};

}  // namespace kv
