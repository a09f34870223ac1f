#pragma once
// The message numbers of what the system answers.

namespace kv {

// Of an errno value; 0 for none.
int file_result(int errno_value);
// The same for calls that take a name: an invalid argument is then the name.
int name_result(int errno_value);

}  // namespace kv
