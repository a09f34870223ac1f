#pragma once
// The open device or socket behind a port.
#include <cstddef>
#include <string>

namespace kv {

// It never waits, and keeps its first failure.
class tport_handle {
 public:
  // What open() or socket() has just answered. `at_end` is the errno value that stands for the other end's going away.
  tport_handle(int descriptor, int at_end);
  ~tport_handle() { close(); }
  tport_handle(const tport_handle&) = delete;
  tport_handle& operator=(const tport_handle&) = delete;

  int descriptor() const { return descriptor_; }
  void close();

  int failure() const { return failure_; }
  bool ended_in_order() const { return ended_in_order_; }
  void fail(int errno_value);
  // For the answer of a system call: false, and errno is kept, when it is negative.
  bool succeeded(long answer);
  // The same for a count of bytes, where having to wait is no failure.
  std::size_t moved(long answer);

  std::string read();
  std::size_t output_queue();

 private:
  int descriptor_, at_end_;
  int failure_ = 0;
  bool ended_in_order_ = false;
};

}  // namespace kv
