#pragma once
// What the operator of a lathe tells its post-processor in an INI file: for each of his machines a set, that is the
// ranges of its gear box and blocks of his own for certain places in a program.
//
//   [Geral]
//   Torno_01=Romi                   the sets, numbered without a gap
//   Ultimo=Romi                     the one that was chosen last
//   [Romi]
//   Tipo=3                          gears changed by hand (1), fixed speeds (2), gears changed by the program (3)
//   Rotacoes=500,1200,3000          the highest speed of each range
//   500=M41                         its codes
//   pre_troca_N=G0 X%1F1.3%\M1      lines of the program; see block_fields.hpp
#include "platform/base/ini.hpp"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

enum tlathe_gears { gears_by_hand = 1, fixed_speeds, gears_by_program };

struct tspindle_range {
  int highest_speed = 0;
  std::string code_1, code_2;
};

// Which of the texts that a block has: its only one, the one for its first use in a program, or for all others.
enum class tblock_use { any, first, later };

std::vector<std::string> lathe_load_sets(const tini& ini);

class tlathe_settings {
 public:
  // A missing file or set has neither ranges nor blocks.
  tlathe_settings(const tpath& ini, std::string_view set);

  tlathe_gears gears() const { return gears_; }
  bool has_ranges() const { return !ranges_.empty(); }
  // The range for a speed, the highest one beyond that; without any ranges, codes are empty.
  tspindle_range lathe_spindle_range(int speed) const;
  // A line of the operator's block, counted from 1, or its whole text for 0. Behind the last line it is empty.
  std::string lathe_user_block_line(std::string_view name, tblock_use use, int line,
                                    std::span<const float> values = {}) const;

 private:
  void lathe_read_set();

  const tini ini_;
  const std::string set_;
  tlathe_gears gears_ = gears_by_hand;
  std::vector<tspindle_range> ranges_;
};

}  // namespace kv
