#pragma once
// Finds the holes through which the wire is threaded, for the machines that drill them: one at the start of every
// contour of a wire-EDM sequence. A machine says how its program begins and ends, and how it drills one. None writes a
// report.
#include "common/records/wire_edm.hpp"
#include "post/engine/sequence_run.hpp"
#include "post/start_holes/drilled_holes.hpp"

namespace kv {

class tstart_hole_run : public tsequence_run {
 public:
  tstart_hole_run(tpost_job& job, const tword_table& words);

 protected:
  // Comes once, at the first contour that asks for a hole, also when the wire leans there and it gets none.
  virtual void post_program_start() {}
  virtual void post_hole(const tpoint& place) = 0;

  // A machine that makes other holes takes the moves itself.
  virtual void post_move(const telement& move);
  virtual void post_operation_end() {}
  void begin_program();  // comes before every hole

  twire_pass pass;  // number 0 before the first one

 private:
  void read_next() override;
  void post_dispatch_record(const telement& record) override;
  void dispatch_text(const ttext_record& text);
  void dispatch_command(const twire_command& command);

  bool has_twins_ = false;
  telement twin_;  // of the current record on the second contour
  bool contour_pending_ = true;
  bool threads_ = true;  // the wire is cut between contours, so each needs its hole
  // A later phase begins like the unattended part, and repeats the commands in it.
  bool threads_in_later_phase_ = true;
  bool program_started_ = false;
  tdrilled_holes drilled_;
};

}  // namespace kv
