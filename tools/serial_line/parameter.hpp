#pragma once
// The one number, P10, in which a control keeps the settings of its serial line.
#include <iosfwd>

namespace kv {

// Asks for settings or for such a number, again and again, until the operator or the input ends it.
void run_parameter_menu(std::istream& in, std::ostream& out);

}  // namespace kv
