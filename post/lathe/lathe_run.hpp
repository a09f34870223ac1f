#pragma once
// Turns a lathe sequence into a program, whatever the control: follows the records, changes tools, takes them to the
// work and back to where they are changed, and keeps the report.
//
// A machine derives from it, gives it a table, and says in its own words what only it knows: the functions that are
// pure below. The other virtual functions write what most controls read; a machine overrides those that differ.
#include "post/lathe/lathe_report.hpp"
#include "post/lathe/lathe_words.hpp"

#include <array>
#include <span>
#include <string>
#include <vector>

namespace kv {

// Numbers of check boxes and radio buttons; 0 = the machine has none for it.
struct tlathe_options {
  int front_tools = 0;     // the tools stand in front of the spindle
  int arc_centres = 0;     // arcs with I and K, else with R
  int constant_speed = 0;  // of cutting, outside of cycles
  int turret = 0;          // tools are changed without a stop, and coolant flows on the way there
  int way_to_first_tool = 0;
  int forward_is_m3 = 0;     // the spindle turns with M3, else with M4
  int reverse_threads = 0;   // and the other way round for threads
  int reference_return = 0;  // tools are changed at the reference point
};

struct tlathe_table {
  tword_table words;
  tlathe_options options;
  char arc_radius = 'R', dwell = 'X';
  // What the control calls the orientations of tools, see tlathe_report, and with tools in front of the spindle.
  std::span<const int> orientation_codes = {}, front_orientation_codes = {};
};

class tlathe_run : public tlathe_words {
 public:
  tlathe_run(tpost_job& job, const tlathe_table& table);

 protected:
  virtual void post_program_start() = 0;
  // Brings the tool of tool_record to the work, where tool_number still is.
  virtual void post_load_tool(tblock_use use) = 0;
  // Starts the spindle with a speed, or at constant_speed() with that of the tool.
  virtual void post_spindle_start(int speed) = 0;

  // The cycle of cycle_record, from start_point. What the control can't do is refused before its operation.
  virtual bool has_cycle() const { return true; }
  virtual void post_thread() = 0;
  virtual void post_tap() = 0;
  virtual void post_drill() = 0;

  // Steps of a program, in their order.
  // An operation begins, with the speed for its start, or 0 for that of the tool there, and with the tool's register.
  virtual void post_first_move(const tpoint& start, int speed, int offset);
  virtual void post_bar_stop();  // where one is due
  virtual void post_tool_change(int speed);
  virtual void post_positioning(bool at_end);             // to where tools are changed
  virtual void post_program_stop(bool with_positioning);  // where one is due
  virtual void post_set_offset(int offset);               // 0 = as before
  virtual void post_pause();
  virtual void post_spindle_stop();
  virtual void post_program_end();  // behind the operator's last block

  // Blocks of the moves.
  virtual void post_line(const telement& record);
  virtual void post_arc(const telement& record);  // with two ends
  virtual void post_dwell(int milliseconds);
  // To or from the place where tools are changed, in one or several blocks; and the words of one.
  virtual void post_position_move(const tlathe_command& way, const tpoint& to, bool to_tool_change);
  virtual void post_rapid_words(const tpoint& to, bool to_tool_change, bool is_last);
  void post_end_block() override;

  int direction_code() const;  // M3 or M4
  // Of the spindle for the tool's cutting speed, up to its limit.
  int post_css_rpm(double radius) const;
  bool constant_speed() const { return option(table_.options.constant_speed) && !cycle_active_; }

  // Of the thread in cycle_record: the diameter that its passes come from, and the one that they end on.
  struct tthread_diameters {
    double first, last;
  };
  tthread_diameters thread_diameters() const;
  double thread_depth() const;
  double thread_way() const;    // with approach and overrun
  double thread_end() const;    // with the overrun
  double thread_taper() const;  // how far the radius changes on the whole way
  // Of the hole in cycle_record.
  double drilled_end() const;  // with the drill's point
  double peck() const;

  tlathe_report report;

  tlathe_tool tool_record;  // of the operation
  tlathe_cycle cycle_record;
  std::string tool_name;
  tpoint start_point;  // of the operation

 private:
  void read_next() override;

  // One for each kind of record.
  void post_dispatch_record(const telement& record) override;
  void dispatch_text(const ttext_record& text);
  void dispatch_tool(const tlathe_tool& tool);
  void dispatch_point(const tpoint_record& point);
  void dispatch_command(const tlathe_command& command);
  void dispatch_line(const telement& record);
  void dispatch_arc(const telement& record);
  void dispatch_cycle(const tlathe_cycle& cycle);
  void dispatch_operation_end(const toperation_end& operation);
  void post_sequence_end() override;

  void begin_cycle();
  void post_reference_return(const tlathe_command& way);

  const tlathe_table table_;
  bool program_started_ = false;
  bool operation_start_ = true;  // the next move is the first of an operation
  bool cycle_active_ = false, threads_backwards_ = false;
  bool stop_due_ = false, bar_stop_due_ = false;
  std::array<float, 3> bar_stop_{};
  std::vector<tlathe_command> early_commands_;  // what a sequence asks for before its first operation
  tlathe_command approach_{.code = tf_pdir}, retreat_{.code = tf_rdir};
  tpoint tool_change_point_{nowhere, nowhere};
  int line_count_ = 0;
  toperation_totals extents_;
};

}  // namespace kv
