#pragma once
// The serial port of a device server, or a machine that listens on the network itself.
#include "platform/ports/port.hpp"

#include <chrono>
#include <memory>
#include <optional>
#include <string>

namespace kv {

struct ttcp_peer {
  std::string address;  // IPv4, dotted
  std::uint16_t port = 0;
  // With these it is spoken to in Telnet, and sets its serial port as told. Without, every byte is data.
  std::optional<tline_settings> line;

  std::chrono::milliseconds connect_limit{5000};
  std::chrono::milliseconds drain_time{300};  // for answers and old data to come, which are dropped
};

// Begins to connect; see ready() and failure().
std::unique_ptr<tport> open_tcp_port(const ttcp_peer& peer);

}  // namespace kv
