#pragma once
// Siemens-style lathes, whose cycles take their values from R parameters.
#include "platform/base/program.hpp"
#include "post/lathe/lathe_controls.hpp"
#include "post/lathe/lathe_run.hpp"

namespace kv {

// With the options that all have under the same numbers; each machine adds its own.
constexpr tlathe_table siemens_table(tlathe_options options) {
  options.line_numbers = 121, options.front_tools = 123, options.arc_centres = 124, options.constant_speed = 125;
  options.turret = 126, options.way_to_first_tool = 127, options.machine_coordinates = 128;
  return {.words = {.blocks = {.step = 5, .numbered_only = true}},
          .options = options,
          .orientations = iso_orientations_with_centre,
          .arc_radius = "B",
          .rapid_code_again = false,
          .turret_keeps_coolant = false,
          .stop_ends_coolant = false,
          .tailstock_again = true};
}
// The line of option 122, and those from 129 on.
tpost_controls siemens_controls(tpost_controls (*group)(std::string_view), std::string_view second,
                                std::string_view rest);

class tsiemens_lathe : public tlathe_run {
 public:
  tsiemens_lathe(tpost_job& job, const tlathe_table& table);

 protected:
  virtual void post_program_name();  // the lines before the time of the sequence
  std::string_view program_kind = "MPF";

  void post_tool_change() override;
  void post_pause() override;
  void after_cycle() override;
  virtual bool in_machine_coordinates(const trapid& move) const { return move.step != trapid::clearance; }

  // R22=5, or with a blank in place of "=". The text ends the block.
  struct tparameter {
    int number;
    double value;
  };
  void post_parameters(std::initializer_list<tparameter> values, std::string_view text = {});
  std::string_view assignment = "=";
  int thread_passes() const { return bounded_count(thread.passes()) + 1; }
  double thread_infeed() const;  // along X
  void post_l97();               // a thread
  void post_drill() override;

 private:
  void post_program_start() override;
  void post_load_tool(tblock_use use) override;
  void post_rapid_block(const trapid& move) override;
  void post_program_end() override;
};

}  // namespace kv
