#include "platform/ports/handle.hpp"

#include "platform/ports/port.hpp"

#include <algorithm>
#include <cerrno>
#include <sys/ioctl.h>
#include <unistd.h>
#include <utility>

namespace kv {

tport_handle::tport_handle(int descriptor, int at_end) : descriptor_(descriptor), at_end_(at_end) {
  succeeded(descriptor);
}

void tport_handle::close() {
  if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
}

void tport_handle::fail(int errno_value) {
  if (failure_ == 0) failure_ = errno_value;
}

bool tport_handle::succeeded(long answer) {
  if (answer < 0) fail(errno == EPIPE ? at_end_ : errno);
  return answer >= 0;
}

std::size_t tport_handle::moved(long answer) {
  if (answer < 0 && (errno == EAGAIN || errno == EINTR)) return 0;
  return succeeded(answer) ? static_cast<std::size_t>(answer) : 0;
}

std::string tport_handle::read() {
  std::string bytes(largest_block, 0);
  std::size_t filled = 0;
  while (failure_ == 0 && filled < bytes.size()) {
    const long answer = ::read(descriptor_, bytes.data() + filled, bytes.size() - filled);
    const std::size_t count = moved(answer);
    if (answer == 0) {
      ended_in_order_ = true;
      fail(at_end_);
    }
    if (count == 0) break;
    filled += count;
  }
  bytes.resize(filled);
  return bytes;
}

std::size_t tport_handle::output_queue() {
  int count = 0;
  succeeded(ioctl(descriptor_, TIOCOUTQ, &count));
  return static_cast<std::size_t>(std::max(count, 0));
}

}  // namespace kv
