#pragma once
// The machine's end of a line.
#include "platform/files/path.hpp"

#include <arpa/inet.h>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <functional>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace kv {

// False when it hasn't come about after a long time.
inline bool soon(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  return true;
}

class tfar_end {
 public:
  tfar_end() = default;
  ~tfar_end() { hang_up(); }
  tfar_end(const tfar_end&) = delete;
  tfar_end& operator=(const tfar_end&) = delete;

  void take(int open_descriptor) {
    hang_up();
    descriptor = open_descriptor;
    fcntl(descriptor, F_SETFL, O_NONBLOCK);
    fcntl(descriptor, F_SETFD, FD_CLOEXEC);
  }
  // Becomes the other end of a new pseudo-terminal, and answers its device.
  tpath make_terminal() {
    take(posix_openpt(O_RDWR | O_NOCTTY));
    unlockpt(descriptor);
    return tpath(ptsname(descriptor));
  }
  void hang_up() {
    if (descriptor >= 0) close(descriptor);
    descriptor = -1;
  }

  // Adds what has come, up to so many bytes, to `heard`.
  const std::string& listen(std::size_t most = 65536) {
    std::string bytes(most, 0);
    const long count = read(descriptor, bytes.data(), most);
    return heard.append(bytes, 0, count > 0 ? count : 0);
  }
  bool hears(std::string_view bytes) {
    return soon([&] { return listen().size() >= bytes.size(); }) && heard == bytes;
  }
  // How many of the bytes the line has taken.
  std::size_t say(std::string_view bytes) {
    const long count = write(descriptor, bytes.data(), bytes.size());
    return count > 0 ? count : 0;
  }

  int descriptor = -1;
  std::string heard;
};

// On a free port of this computer.
class ttcp_listener {
 public:
  explicit ttcp_listener(int backlog = 4) {
    socket_.take(socket(AF_INET, SOCK_STREAM, 0));
    const int small = 2048;  // as a device server has it
    setsockopt(socket_.descriptor, SOL_SOCKET, SO_RCVBUF, &small, sizeof small);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* any = reinterpret_cast<sockaddr*>(&address);
    if (bind(socket_.descriptor, any, size) != 0 || listen(socket_.descriptor, backlog) != 0) std::abort();
    getsockname(socket_.descriptor, any, &size);
    port = ntohs(address.sin_port);
  }

  // Whether somebody has called.
  bool answer(tfar_end& end) {
    const int called = accept(socket_.descriptor, nullptr, nullptr);
    if (called >= 0) end.take(called);
    return called >= 0;
  }

  std::uint16_t port;

 private:
  tfar_end socket_;
};

inline std::uint16_t free_tcp_port() { return ttcp_listener().port; }

}  // namespace kv
