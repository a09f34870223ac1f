#pragma once
// Names of technologies, as programs tell them to the control.
#include "platform/base/ini.hpp"

#include <string>
#include <string_view>

namespace kv {

// What the operator has put behind the name in the section [tec] of the machine's INI file; else the name itself.
std::string technology_on_control(const tini& ini, std::string_view name);

// Takes a name's first field, up to its comma, away from it.
std::string take_field(std::string& name);

}  // namespace kv
