#pragma once
// Mills whose depth loops count in R parameters or named variables. G40 to G42 stand before the motion code, and every
// positioning block switches compensation off and has its G0.
#include "post/mill/milling_run.hpp"

#include <string>
#include <string_view>

namespace kv {

// Numbers of check boxes; 0 = the machine has none for it.
struct tr_parameter_options {
  int arc_radius = 0, absolute_centres = 0;
  int stop_with_m30 = 0;  // a stop ends the program, and its first G codes come again
};

// For between double quotes: nothing in it ends the text or its line.
std::string quotable(std::string_view text);

class tr_parameter_run : public tmilling_run {
 public:
  tr_parameter_run(tpost_job& job, const tmilling_table& table, const tr_parameter_options& options);

 protected:
  void post_next_tool();  // for the magazine

  void post_halt() override;
  void post_rapid_words(const tpoint& point) override;
  void post_approach_words(int tool) override;
  void post_retract_words() override;
  void post_hole_position(const tpoint& centre) override;
  void post_cycle_start() override {}
  int reported_block() const override { return block_label(block_number); }
  int first_block() const override { return number_blocks ? reported_block() : block_number; }

 private:
  void post_lift(double height);

  const int stop_with_m30_;
};

}  // namespace kv
