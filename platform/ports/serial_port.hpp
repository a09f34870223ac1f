#pragma once
// Serial ports of this computer.
#include "platform/files/path.hpp"
#include "platform/ports/port.hpp"

#include <memory>

namespace kv {

// Raw, and held alone; see its failure(). 1.5 stop bits are two, except with 5 data bits.
std::unique_ptr<tport> open_serial_port(const tpath& device, const tline_settings& line);

}  // namespace kv
