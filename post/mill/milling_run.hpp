#pragma once
// Turns a milling sequence into a program, whatever the control: follows the records, decides when a tool is changed
// and where the cutter approaches, plunges and retracts, repeats depth passes, and keeps the report.
//
// A machine derives from it, gives it a table, and says in its own words what only it knows: the functions that are
// pure below. The other virtual functions write what most controls read; a machine overrides those that differ.
#include "post/mill/machining_time.hpp"
#include "post/mill/milling_report.hpp"
#include "post/mill/milling_words.hpp"
#include "post/mill/pass_levels.hpp"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace kv {

// A loop over the depth passes that the control runs. Its texts stand in the program as they are; "@" is a number.
struct tdepth_loop {
  std::string_view top, step, bottom;      // blocks that give its variables their first values
  std::string_view approach;               // block: the end of the rapid plunge, "@" above the level
  std::string_view next_level;             // block: one step down
  std::string_view at_approach;            // behind the letter Z
  std::string_view at_level, above_level;  // behind the letter Z
  std::string_view again;                  // block: back to block "@" while the bottom isn't reached
};

// Numbers of check boxes; 0 = the machine has none for it.
struct tmilling_options {
  int line_numbers = 0;
  int arc_centres = 0;      // every arc with I and J, else with R where it can be
  int magazine = 0;         // a tool is changed without a way to the tool-change position
  int first_move_in_z = 0;  // an operation starts with the approach, not with X and Y
  int depth_loop = 0;       // the control repeats the depth passes, else the program holds each
};

struct tmilling_table {
  tword_table words;
  tmilling_options options;
  tdepth_loop loop;
  int length_offset_code = 43;             // G code before H
  bool radius_offset_at_approach = false;  // D
  std::span<const t_eixos> axes = {};      // that the dialog offers
  bool passes_reported = false;            // the report has a start for every pass
  bool cycles_repeated = false;            // from an operation's second cycle on, each hole is written with all words
};

// Controls read the radius of such an arc differently: it needs its centre.
bool is_near_half_circle(double sweep);

class tmilling_run : public tmilling_words {
 public:
  tmilling_run(tpost_job& job, const tmilling_table& table);

 protected:
  void post_dispatch_record(const telement& record) override;

  virtual void post_program_start() = 0;
  // Brings the tool of tool_record into the spindle, where tool_number still is; 0 = none.
  virtual void post_load_tool() = 0;
  virtual void post_new_speed();  // of the tool that is there
  virtual void post_program_end() = 0;

  // Fixed cycles. The first hole is written with all its words, further ones with the same cycle as positions only.
  virtual void post_cycle_approach();   // to the first hole
  virtual void post_cycle_start() = 0;  // above it
  virtual void post_drill_point(const thole& hole);
  virtual void post_next_hole(const thole& hole);
  virtual void post_cycle_end();
  virtual void post_drill(const thole& /*hole*/) {}  // its words, with the cycle of cycle_record
  virtual void post_bore(const thole& /*hole*/) {}
  virtual void post_tap(const thole& /*hole*/) {}
  void post_hole_words(const thole& hole);  // X, Y, Z and R
  bool pecks(const thole& hole) const;
  double thread_pitch(const thole& hole) const;
  double tapping_feed(const thole& hole) const;

  // Blocks. The engine asks for them in their order and counts their time.
  virtual void post_line(const telement& record);                  // longer than nothing
  virtual void post_arc(const telement& record);                   // with two ends
  virtual void post_helix(const telement& record);                 // longer than nothing
  virtual void post_operation_start();                             // to its first point, and the coolant
  virtual void post_plunge(bool ramp);                             // from above the work to the level
  virtual void post_param_move(const tposition& to, double feed);  // with a height above the level
  virtual void post_loop_start();                                  // gives the loop its values
  virtual int post_loop_target();                                  // what post_loop_end() goes back to
  virtual void post_loop_head();                                   // where each pass begins
  virtual void post_loop_end(int target);
  virtual void post_slope(const tpoint& to, double z, double feed, double direction);  // of a wrapped helix
  virtual void post_index_table(double angle);
  virtual void post_operation_end() {}  // behind its last block
  virtual void post_program_stop();     // at the tool-change position
  virtual void post_halt();             // where the tool is
  virtual void post_tool_change_retract(bool at_end);
  void post_approach_clearance(int tool);  // tool 0: away from the work
  void post_retract_clearance();
  void post_rapid_xy_position();  // to where tools are changed

  // Words in them. Whoever writes another rapid move counts its time.
  void post_rapid_to(const tpoint& point, bool repeated);
  void add_move_z(double feed, double from, double to, bool repeated = false);
  virtual void post_rapid_words(const tpoint& point);
  virtual void post_approach_words(int tool);
  virtual void post_retract_words();
  virtual void post_plunge_words(int tool);  // before Z
  virtual void post_tool_length(int tool);
  void post_write_speed();  // S, and M3 or M4
  void post_spindle_on();   // M3 or M4
  void post_coolant(bool on);
  void post_pass_z(double above_level);
  std::string tool_size_text() const;  // for comments

  // What the report counts for them.
  virtual void time_plunge();
  virtual void time_param_move(const tposition& from, const tposition& to, double feed);

  // What a magazine can make ready while the tool of tool_record works: the next one of the sequence, and behind the
  // last one the first again; 0 = there is no other.
  int tool_to_prepare();

  tmachining_time time;
  tmilling_report report;

  tmilling_planes info_record;
  tmilling_levels depth_record;
  tcycle_step cycle_record;
  tpoint start_point;    // of the operation
  tdepth_passes passes;  // of the operation
  // Whether the control repeats them.
  bool in_loop() const { return option(table_.options.depth_loop) && !tool_record.own_heights; }

  const bool first_move_in_z;                // an operation starts with the approach, not with X and Y
  bool magazine;                             // tools are changed without a way to the tool-change position
  int tool_number = 0;                       // in the spindle, 0 = none
  int length_offset = 0, radius_offset = 0;  // the last H and D, 0 = none
  int spindle_speed = 0;                     // the last S, negative = counter-clockwise
  bool coolant_on = false;
  toperation_totals extents;  // of the operations so far

 private:
  void read_next() override;

  // One for each kind of record.
  void dispatch_tool(const tmilling_tool& tool);
  void dispatch_command(const tmilling_command& command);
  void dispatch_line(const telement& record);
  void dispatch_arc(const telement& record);
  void dispatch_helix(const telement& record);
  void dispatch_ramp(const telement& record);
  void dispatch_space_line(const tspace_line& line);
  void dispatch_hole(const thole& hole);
  void dispatch_operation_end(toperation_end operation);
  void post_sequence_end() override;

  // The start of an operation or of another of its passes.
  void first_move(const tpoint& point, bool ramp);
  void begin_program();
  void change_tool();
  void begin_operation();
  void begin_cycle();
  void begin_path(bool ramp);

  void begin_move(const tpoint& start, const telement& record);
  void plunge(bool ramp);
  void param_move(const tposition& from, const tposition& to, double feed);
  // No control wraps an arc round a cylinder.
  void arc_to_chords(const telement& record);
  void helix_to_chords(const telement& record);
  // Writes chords 1 to `count` one by one, as `current` and `next`. Chord i ends at angle_at(i).
  void along_chords(const telement& record, int count, const std::function<double(int)>& angle_at,
                    const std::function<void(int)>& write_chord);
  // Refuses what a damaged record would write without end: its blocks come again in every pass.
  void check_blocks(double count) const;
  void post_arc_start(const telement& record, const tpoint& end);
  void post_arc_centre(const tarc& arc);

  bool end_path();  // whether the program holds another pass
  void end_loop(bool moved);

  void write_filled(std::string_view form, std::string_view number);
  void write_loop_z(std::string_view form, double value = 0);

  const tmilling_table table_;
  std::int64_t restart_record_ = 0;
  bool program_started_ = false;
  bool stops_at_start_ = false;
  bool operation_start_ = true;  // the next move is the first of an operation or of another pass
  bool tool_change_due_ = true;  // of an operation
  bool cycle_active_ = false, cycle_was_active_ = false;
  int loop_xy_ = 0, loop_z_ = 0;
  int first_tool_ = 0;
  std::optional<double> index_angle_;
};

}  // namespace kv
