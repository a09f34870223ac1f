#pragma once
// Starting other programs, and the locks by which programs know of each other.
#include "platform/files/path.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Starts a program with its arguments as they are and goes on at once. Answers the number of the new process, or
// nothing when it could not be started.
std::optional<int> start_program(const tpath& program, const std::vector<std::string>& arguments = {});

// The same, and waits for its end. Its exit status; nothing when it could not be started or was killed.
std::optional<int> run_program(const tpath& program, const std::vector<std::string>& arguments = {});

// Takes a lock that this program holds until it ends; false when another on this display holds it already.
bool hold_lock(std::string_view name);
// Whether a program of this user holds it: on this display, or on any.
bool lock_exists(std::string_view name);
bool lock_exists_anywhere(std::string_view name);

}  // namespace kv
