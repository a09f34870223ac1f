#pragma once
// Under a script no other program is started: what is set here is told instead, and that counts as success.
#include "platform/files/path.hpp"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

struct tstand_ins {
  std::function<void(const tpath& program, const std::vector<std::string>& arguments)> start_program;
  std::function<void(std::string_view text)> hand_text;
};
tstand_ins& stand_ins();

}  // namespace kv
