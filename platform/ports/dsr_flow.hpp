#pragma once
// Flow control by DSR and DTR, which the system's drivers lack.
#include "platform/ports/port.hpp"

#include <memory>

namespace kv {

class tmodem_port : public tport {
 public:
  virtual bool dsr() = 0;
  virtual void set_dtr(bool on) = 0;
};

// The same port, but it is handed a few bytes at a time, each time when those before have left and DSR is on; a write
// stays at that for up to 40 ms, to keep the line busy. DTR is off for as long as reading lags behind what comes.
std::unique_ptr<tport> with_dsr_flow(std::unique_ptr<tmodem_port> port);

}  // namespace kv
