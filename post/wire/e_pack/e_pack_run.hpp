#pragma once
// Writes wire-EDM programs for controls that choose cutting conditions by E blocks and have the machining switched on
// and off. The angle of the wire comes from the two contours, move by move, or U and V place the upper guide.
#include "post/wire/wire_run.hpp"

#include <optional>

namespace kv {

// The check boxes that a machine has for them.
struct te_pack_options {
  int uv_taper, e_pack, automatic_wire, offset_values, submersion;
};

struct te_pack_codes {
  int thread, cut, fill_tank, empty_tank;  // M codes
  bool pauses_for_second_pass = true;      // unless all passes run the same way
};

class te_pack_run : public twire_run {
 public:
  te_pack_run(tpost_job& job, const te_pack_options& options, const te_pack_codes& codes);

 protected:
  virtual void post_title_blocks() = 0;
  virtual void post_zero_offset() {}  // the word of a register without offset
  virtual void post_line_block(const telement& record, bool exit) = 0;
  // Of an arc that isn't split. Where the wire leans by an angle, the twin has the same centre and runs as far, or else
  // the two make a corner between lines.
  enum tarc_pair { plain, concentric, corner };
  virtual void post_arc_block(const telement& record, tarc_pair pair) = 0;
  virtual bool splits_arcs() const { return with_uv(); }

  bool with_uv() const override;
  bool by_angle() const { return inclined && !with_uv(); }
  double angle_at(const tpoint& upper, const telement& move) const;  // against the start of the move
  // X and Y, and U and V where they are wanted.
  void post_guides_words(const tguides& to, bool even_without_compensation = false);
  void post_move_motion(const telement& move);  // a rapid one switches the machining off
  void post_positioning(const tpoint& point) override;
  virtual void post_positioning_words(const tpoint& point);

  void post_set_condition(int technology);
  virtual int cutting_condition(int technology) const { return technology; }  // of threading and of moves

  // The compensation stays on without offset, while the wire leans at an exit.
  bool compensation_held = false;
  int last_offset = 0;

  void post_pass_start() override;
  void post_operation_end() override;
  void post_program_end() override;  // but for its codes

 private:
  void match_compensation() override;
  void post_before_contour() override { upper_position = contour_start.lower; }
  void post_contour_head() override;
  void post_z_move(double way) override;
  void post_upper_move(const tpoint& to) override;

  void fill_tank();  // once, before the first cut
  void post_reference(const tpoint& point) override;
  void post_command(const twire_command& command) override;
  void post_thread_block(bool askew) override;
  void post_wire_cut(bool forced) override;
  void post_cut_block() override;

  void post_line(const telement& record) override;
  void post_arc(const telement& record) override;
  tarc_pair arc_pair() const;

  const te_pack_options options_;
  const te_pack_codes codes_;
  bool submerged_ = false, pause_due_ = false;
  bool after_line_ = false;
  int last_condition_ = 0;
};

}  // namespace kv
