#include "platform/ports/dsr_flow.hpp"

#include <chrono>
#include <thread>
#include <utility>

namespace kv {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t portion = 8;  // a control takes only some ten more characters once it has said stop
constexpr std::size_t half_the_input_queue = 2048;

class tdsr_flow : public tport {
 public:
  explicit tdsr_flow(std::unique_ptr<tmodem_port> port) : port_(std::move(port)) {}

  int failure() const override { return port_->failure(); }
  bool ready() override { return port_->ready(); }
  void begin(tport_use use) override { port_->begin(use); }
  void purge() override { port_->purge(); }
  std::size_t waiting() override { return port_->waiting(); }
  bool all_gone() override { return port_->all_gone(); }
  bool line_error() override { return port_->line_error(); }

  std::size_t write(std::string_view bytes) override {
    const auto end = std::chrono::steady_clock::now() + 40ms;
    std::size_t taken = 0;
    while (taken < bytes.size() && failure() == 0 && port_->dsr()) {
      // The queue alone doesn't tell what a USB adapter still holds.
      const std::size_t count = port_->all_gone() && port_->dsr() ? port_->write(bytes.substr(taken, portion)) : 0;
      taken += count;
      if (std::chrono::steady_clock::now() >= end) break;
      if (count == 0) std::this_thread::sleep_for(50us);
    }
    return taken;
  }

  std::string read() override {
    std::string bytes = port_->read();
    port_->set_dtr(bytes.size() < half_the_input_queue);
    return bytes;
  }

 private:
  std::unique_ptr<tmodem_port> port_;
};

}  // namespace

std::unique_ptr<tport> with_dsr_flow(std::unique_ptr<tmodem_port> port) {
  return std::make_unique<tdsr_flow>(std::move(port));
}

}  // namespace kv
