#pragma once
// What a device server that speaks Telnet is told about its serial port (RFC 2217), and how data passes between that.
#include "platform/ports/port.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Bit rate, data bits, parity, stop bits and flow control; none for a value that doesn't exist.
std::vector<std::string> com_port_commands(const tline_settings& line);
// Empties both buffers of the server.
std::string purge_command();

// Data as it is sent: the byte that begins a command is doubled.
std::string telnet_data(std::string_view data);

class ttelnet_reader {
 public:
  // The data among the bytes that have come; a command may go on in the next ones.
  std::string data_of(std::string_view bytes);

 private:
  enum class tplace { data, command, option, parameters, command_in_parameters };
  tplace place_after(char byte) const;

  tplace place_ = tplace::data;
};

}  // namespace kv
