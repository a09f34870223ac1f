#pragma once
// What windows and dialogs need of the event loop.
#include <functional>

namespace kv {

// Calls the program at once; while waiting input is only looked at, in its turn afterwards.
void tell_program(std::function<void()> call);

// Windows without a parent; after the last one the program ends.
void window_opened();
void window_closed();

}  // namespace kv
