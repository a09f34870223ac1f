#pragma once
// Failures that have no message number, and are shown in the words of the system.
#include <string>

namespace kv {

// Of an errno value, in the user's language.
std::string system_error_text(int errno_value);

}  // namespace kv
