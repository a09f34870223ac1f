#pragma once
// Every help request of the system comes here.
#include <functional>

namespace kv {

// Opens the help at the topic of a context number; nothing happens while no help is there.
void show_help(int context);

// What opens it.
void set_help_viewer(std::function<void(int context)> viewer);

}  // namespace kv
