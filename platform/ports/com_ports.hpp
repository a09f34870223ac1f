#pragma once
// Serial ports by the numbers that machine manuals give them. COM1 to COM32 are /dev/ttyS0 and on, 33 to 48
// /dev/ttyUSB0 and on, 49 to 64 /dev/ttyACM0 and on; a link ports/COMn in the user's data folder goes before that.
#include "platform/files/path.hpp"

namespace kv {

inline constexpr int last_com_port = 64;

tpath com_port_device(int number);
// Whether it has such a link, or hardware behind it.
bool com_port_exists(int number);

}  // namespace kv
