#pragma once
// Blocks in plain language: "L X+60 IY-5 RL F200", "CC X50 Y50", "C X40 Y50 DR+", "CR X10 Y40 R-10 DR-".
#include "exchange/cnc/cnc_moves.hpp"
#include "exchange/import/lost_lines.hpp"

#include <string_view>

namespace kv {

class tplain_blocks {
 public:
  tplain_blocks(const tcnc_format& format, tcnc_moves& moves, tlost_lines& lost)
      : format_(format), moves_(moves), lost_(lost) {}
  void read_line(int number, std::string_view line);
  void finish() {}

 private:
  bool read(std::string_view line);

  const tcnc_format& format_;
  tcnc_moves& moves_;
  tlost_lines& lost_;
  tcnc_place centre_;  // of the block before
};

}  // namespace kv
