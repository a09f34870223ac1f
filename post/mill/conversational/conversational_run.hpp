#pragma once
// Milling programs in the plain language of Heidenhain-type controls: straight moves begin with "L", arcs with "CC",
// "C" or "CR"; "R0", "RL" and "RR" tell the side of the compensation; "F MAX" is rapid; depth loops count in Q
// parameters and go back to labels; a cycle is defined first, and called at each hole.
//
// A machine of this kind derives from it and says how its program begins and ends and how it changes tools. What its
// control writes in another way is overridden as for every mill, see milling_run.hpp.
#include "post/mill/milling_run.hpp"

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

namespace kv {

// Numbers of check boxes; 0 = the machine has none for it.
struct tconversational_options {
  int first_move_in_z = 0, depth_loop = 0;
  int end_of_cuts = 0;  // M90 behind the words of every path move
};

class tconversational_run : public tmilling_run {
 public:
  tconversational_run(tpost_job& job, const tconversational_options& options);

 protected:
  // "BEGIN PGM" or "END PGM" with the operator's program number, which is a name of 8 letters here.
  void post_program_frame(std::string_view word);
  // The size of the stock. The program holds blanks for it until its end.
  void post_blank_form();
  void post_fill_blank_form();

  void post_write_value(std::string_view before, double value);
  void post_rapid_end();  // "R0 F MAX"
  void post_tool_call();  // with its speed
  void post_change_position(int m_code);

  // Cycles with parameters: the block of the title, and a line without number for each of them.
  struct tcycle_line {
    int parameter;  // Q
    double value;
    std::string_view comment;
  };
  void post_cycle(std::string_view title, std::span<const tcycle_line> lines);
  void post_cycle(std::string_view title, std::initializer_list<tcycle_line> lines) {
    post_cycle(title, std::span(lines.begin(), lines.size()));
  }
  tcycle_line safety_line() const;                    // Q200
  tcycle_line depth_line(const thole& hole) const;    // Q201
  tcycle_line surface_line(const thole& hole) const;  // Q203
  tcycle_line retract_line(const thole& hole) const;  // Q204
  // Such a cycle positions the tool itself: it is called where the tool stands above the hole. Others are called at the
  // safety distance.
  bool called_above = false;

  void post_drill(const thole& hole) override;  // cycles 200 and 203
  void post_bore(const thole& hole) override;   // cycles 201 and 202
  void post_tap(const thole& hole) override;    // cycle 2, for a chuck that compensates

  void post_dispatch_record(const telement& record) override;
  void post_new_speed() override;
  void post_set_compensation(tipo_compen side) override;
  void post_set_feed(double feed) override;
  void post_write_rotary(char axis, double coordinate, bool first) override;
  void post_line(const telement& record) override;
  void post_arc(const telement& record) override;
  void post_helix(const telement& record) override;
  void post_slope(const tpoint& to, double z, double feed, double direction) override;
  void post_operation_start() override;
  void post_plunge(bool ramp) override;
  void post_param_move(const tposition& to, double feed) override;
  void post_index_table(double angle) override;
  void post_program_stop() override;
  void post_tool_change_retract(bool at_end) override;
  void post_rapid_words(const tpoint& point) override;
  void post_approach_words(int tool) override;
  void post_retract_words() override;
  void post_cycle_approach() override;
  void post_cycle_start() override {}
  void post_drill_point(const thole& hole) override;
  void post_next_hole(const thole& hole) override;
  void post_cycle_end() override {}
  void time_plunge() override;
  void time_param_move(const tposition& from, const tposition& to, double feed) override;

 private:
  void post_pole(const tpoint& centre);
  void post_turn_end(const telement& record);
  void post_cut_end();
  void post_level(std::string_view parameter, double height);

  const int end_of_cuts_;
  std::int64_t lowest_corner_ = 0, highest_corner_ = 0;  // places of the first field of each; 0 = none
};

}  // namespace kv
