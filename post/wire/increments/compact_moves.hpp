#pragma once
// The lines and arcs of the compact ISO control: their technology, the inclination of the wire along them, and the end
// of a contour.
#include "post/wire/increments/compact_words.hpp"

#include <optional>

namespace kv {

class tcompact_moves : public tcompact_words {
 public:
  using tcompact_words::tcompact_words;

 protected:
  void post_handle_record() override;
  void post_pass_start() override;
  void post_contour_close();  // of one that has no way out

  // The angle of a wire whose upper end lies so far beside the lower one.
  double lean_of(double distance) const;
  // Across the way in, where the contours start at different places; else 0.
  double articulated_q = 0;
  int link_s = 1, link_t = 1;  // of the last main cut

 private:
  void element_step();
  void compensate_inside();
  void check_corner() const;
  bool compensation_ends() const;
  enum class tend { start, end };
  void split_off_piece(tend where);
  void dispatch_pair();
  void dispatch_move();
  bool drops_arc(const telement& arc) const override;

  tcodes codes_of(const telement& move) const;
  void post_before_line(const telement& move) override;
  bool needs_other_codes(const telement& move) const;
  void post_technology_block(const telement& move, bool jumps);
  void post_first_q_word(bool jumps);
  void post_code_changes(const telement& move);

  void post_line(const telement& line) override;
  double direction_as_written(const telement& line, const tpoint& way) const;
  void post_taper_words(const telement& line);
  bool next_leans_along();
  void post_arc(const telement& record) override;
  void post_arc_block(const telement& record);

  void post_lead_out();
  void post_g45_block();

  bool technology_due_ = false;
  bool is_first_move_ = false;  // of the pass, which can begin elsewhere than the last one ended
  bool is_short_piece_ = false, keeps_chords_ = false;
  telement written_;  // the last move
  double last_direction_ = 0;
  double guides_apart_ = 0;  // in the last inclined pass
};

}  // namespace kv
