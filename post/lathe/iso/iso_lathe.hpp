#pragma once
// Lathes that are programmed in plain ISO code: threads with two blocks G76, tapping with G84, drilling with G83.
#include "platform/base/program.hpp"
#include "post/lathe/lathe_controls.hpp"
#include "post/lathe/lathe_run.hpp"

namespace kv {

// G01 X12. and G1 X12; the blocks that have a number count in tens.
inline constexpr tword_table iso_words{
    .number = {.point = tpoint_form::kept}, .code_width = 2, .blocks = {.step = 10, .numbered_only = true}};
inline constexpr tword_table short_iso_words{.blocks = iso_words.blocks};

// Which block of the way to the tool change ends with T00.
enum class tcancel_place { first_block, first_behind_clearance, last_block };
// Where M29 says that a tap has no floating holder.
enum class trigid_tapping { m29_with_speed, m29_before, m29_behind, no_word };

struct tiso_lathe_table {
  tlathe_table lathe;

  std::size_t number_width = 4;  // of the program's
  bool closing_percent = true;
  bool work_offset = false;     // G54 in the head
  int g50_system = always;      // G50 limits the speed and G99 feeds by turns, else G92 and G95
  bool limit_first = false;     // before G96
  int change_stop = 1;          // M code before a tool is changed by hand
  bool operators_text = false;  // in the tool's block
  tcancel_place cancel_place = tcancel_place::first_behind_clearance;
  std::string_view cancel_word = "T00";

  bool thread_in_thousandths = false;  // P and Q of the second block
  bool shifted_starts = false;         // else a thread has only one
  std::string_view thread_finish = "P0101";

  trigid_tapping rigid_tapping = trigid_tapping::m29_with_speed;
  bool tap_approach = true;               // as R
  bool rigid_tap_starts_spindle = false;  // the speed block has no direction then
  bool peck_in_thousandths = false;
  int drill_with_g74 = 0;
};

class tiso_lathe : public tlathe_run {
 public:
  tiso_lathe(tpost_job& job, const tiso_lathe_table& table);

 protected:
  void post_program_start() override;
  void post_load_tool(tblock_use use) override;
  void post_tool_block(tblock_use use);
  void post_spindle_start(int speed) override;
  virtual void post_speed_limit();  // words
  bool starts_spindle() const override;
  void post_rapid_block(const trapid& move) override;
  void post_program_end() override;

  bool has_cycle() const override;
  void post_thread() override;
  void post_thread_form();              // the word P of the first block
  void post_thread_end(int index = 0);  // X, Z and R of the second
  void post_tap() override;
  void post_tap_words();
  void post_drill() override;
  void post_peck_words();  // Q and F

  const tiso_lathe_table iso;
};

}  // namespace kv
