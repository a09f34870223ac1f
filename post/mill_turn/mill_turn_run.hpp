#pragma once
// A lathe that cuts a milling sequence with a driven tool.
#include "platform/base/program.hpp"
#include "post/mill/milling_run.hpp"
#include "post/mill/rotary_controls.hpp"

namespace kv {

// With the variables #1 to #4 in its loops.
tmilling_table mill_turn_table(int first_move_in_z, int depth_loop);
inline constexpr std::string_view mill_turn_fields = "edit 102 @comment width 40\n";

class tmill_turn_run : public tmilling_run {
 public:
  tmill_turn_run(tpost_job& job, const tmilling_table& table);

 protected:
  void post_dispatch_record(const telement& record) override;

  virtual void post_modes() = 0;        // of the head
  virtual void post_return() = 0;       // to where tools are changed
  virtual void post_tool_blocks() = 0;  // of a new one, up to its speed
  virtual void post_end_modes() = 0;
  virtual void post_spindle_word(int code);  // 3, 4 or 5 of the driven tool
  virtual void post_speed_words();
  virtual void post_first_pass() {}                           // the blocks that make the work an axis
  virtual bool names_rapid_at_start() const { return true; }  // also where it is modal

  void post_write_text(std::string_view word);
  void post_word_block(std::string_view word);
  void post_tool_word(int tool) override;  // T0305 and the machine's ending
  std::string_view tool_ending;
  void post_turn(int code);
  void post_stop_if_turning();
  int direction_code() const { return tool_record.spindle_speed() > 0 ? 3 : 4; }

  void post_new_speed() override;
  void post_index_table(double angle) override { index_angle_ = angle; }
  void post_operation_start() override;
  void post_pass_start(bool numbered) override;
  void post_hole_position(const tpoint& centre) override;
  void post_approach_words(int tool) override;
  void post_retract_words() override;
  virtual double retract_height() const { return info_record.plane_2; }
  void post_plunge_approach(bool ramp) override;

 private:
  void check_place(const telement& move);
  void post_program_start() override;
  void post_load_tool() override;
  void post_cycle_start() override {}
  void post_program_stop() override;
  void post_program_end() override;
  void post_lift(double height);

  tbox way_;                           // of the operation so far
  std::optional<double> index_angle_;  // comes behind the blocks of the first pass
};

}  // namespace kv
