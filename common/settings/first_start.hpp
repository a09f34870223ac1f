#pragma once
// What the main program and the programs that set it up know of each other.
#include <string_view>

namespace kv {

// Held while the main program runs, and the class of its window.
inline constexpr std::string_view main_program_lock = "Kelvoranev45", main_window_class = "kelvowindow2";
// Under the machine's root: `gltest` and `postinstall` have done their work.
inline constexpr std::string_view opengl_tested = "OpenglIni", posts_installed = "PosIni";
// As their first argument: they shall not start the main program at their end.
inline constexpr std::string_view no_restart = "NOKELVO";

}  // namespace kv
