#pragma once
// A program on its way to a machine or from it, in steps of which none waits for the line.
#include "platform/ports/port.hpp"

#include <chrono>
#include <cstdint>

namespace kv {

inline constexpr std::chrono::milliseconds transfer_tick{50};
inline constexpr int character_without_code = 418;  // a message number

struct ttransfer_state {
  std::int64_t done = 0, total = 1024;  // bytes
  bool held = false;                    // they wait, and none leaves
  bool ended = false;
  // An end without these is a completed transfer, unless the operator stopped it.
  int error = 0;         // a message number
  int system_error = 0;  // an errno value
};

class ttransfer {
 public:
  virtual ~ttransfer() = default;

  // What the port must begin() with. Once it is ready, there is a step every tick until the state has ended.
  virtual tport_use use() const = 0;
  virtual void step(tport& port) = 0;
  // By the operator.
  virtual void stop(tport& port) = 0;

  // Ended from the start when the file can't be opened.
  const ttransfer_state& state() const { return state_; }

 protected:
  ttransfer_state state_;
};

}  // namespace kv
