#pragma once
// For scripts: errors go here instead of into a box.
#include <functional>
#include <string_view>

namespace kv {

void set_error_viewer(std::function<void(int number, std::string_view parameter)> viewer);

}  // namespace kv
