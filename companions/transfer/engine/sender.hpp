#pragma once
// Sends a file. On tape: label, leader, program, trailer; else CR LF, program, final character, as far as they are set.
#include "companions/transfer/engine/peripherals.hpp"
#include "companions/transfer/engine/transfer.hpp"
#include "platform/files/files.hpp"

namespace kv {

// At a character that the code lacks the program ends, and its tail follows; the transfer then ends with error 418.
class tsender : public ttransfer {
 public:
  tsender(const tpath& file, const tperipheral_settings& settings, ttransfer_mode mode, std::string_view label = {});

  tport_use use() const override { return tport_use::send; }
  void step(tport& port) override;
  void stop(tport& port) override;

 private:
  void read_block();
  void convert_send_block(std::span<const unsigned char> block);
  void hand_over(tport& port);
  void show_progress(tport& port);
  bool all_handed() const { return tail_done_ && out_.empty(); }

  const tperipheral_settings settings_;
  const ttransfer_mode mode_;
  tfile file_;
  std::string out_, tail_;  // converted, and not yet taken by the port
  bool tail_done_ = false;  // it has joined out_
  std::int64_t handed_ = 0;
  int idle_ticks_ = 0;
};

}  // namespace kv
