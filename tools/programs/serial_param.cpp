// Converts between the settings of a control's serial line and its parameter P10.
#include "tools/serial_line/parameter.hpp"

#include <iostream>

int main() { kv::run_parameter_menu(std::cin, std::cout); }
