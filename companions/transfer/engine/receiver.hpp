#pragma once
// Receives a program into a file, with CR LF at its line ends and, but for tabs, without blank tape and control
// characters, until the final character comes.
#include "companions/transfer/engine/peripherals.hpp"
#include "companions/transfer/engine/transfer.hpp"
#include "platform/files/files.hpp"

namespace kv {

// The file is replaced at the end, however that comes about, if a byte was stored.
class treceiver : public ttransfer {
 public:
  treceiver(const tpath& file, const tperipheral_settings& settings);

  tport_use use() const override;
  void step(tport& port) override;
  void stop(tport& port) override;

 private:
  std::string convert_received_block(std::string_view block);
  void take(char character, std::string& text);
  void store(std::string_view text);
  void end();

  const tperipheral_settings settings_;
  tfile_replacement file_;
  bool line_end_inserted_ = false, final_found_ = false;
  char last_received_ = 0;
};

}  // namespace kv
