#pragma once
// The words and small blocks of a wire-EDM program. The wire runs between a lower and an upper guide: X and Y place the
// lower one, U and V the upper one as seen from there.
#include "common/records/wire_edm.hpp"
#include "post/engine/sequence_run.hpp"

namespace kv {

// A place of both guides.
struct tguides {
  tpoint lower, upper;
};

class twire_words : public tsequence_run {
 public:
  twire_words(tpost_job& job, const tword_table& words);

 protected:
  void post_begin_block(bool numbered = false) override;
  void post_end_block() override;
  int line_count = 0;

  twire_pass pass;        // the last one
  bool inclined = false;  // the records come in pairs, see `twin`

  // X and Y are left out where the lower guide stands there, I and J when they are 0. Whatever else is a number can go
  // through post_write_number() as well.
  virtual void post_write_axis(char axis, double value);
  // Where a move ends, and of an arc the centres as seen from its start: X Y I J, and with_uv() U V K L.
  void post_point_words(const tguides& end, const tguides& centre);
  void post_point_words(const tpoint& end);  // of the lower guide; the wire stands upright there
  // Whether the control reads the inclination of this pass as places of the upper guide.
  virtual bool with_uv() const;

  // G50 to G52 when the wire's angle changes, and the angle behind the other words of the block.
  void post_set_taper(double angle);
  void post_taper_angle();
  char taper_letter = 'T';

  // Blocks.
  virtual void post_z_move(double way);
  virtual void post_dwell(int milliseconds);

  // Where the program has the guides. The lower one is `nowhere` until it is written.
  static constexpr double nowhere = 99999.9;
  tpoint position{nowhere, nowhere}, upper_position{nowhere, nowhere};
  tpoint uv;  // the last U and V
  bool incremental_uv = false;
  bool has_position() const { return position.x != nowhere; }
  bool stands_at(const tpoint& point) const;
  bool leans() const { return pass.operation == ue_2perfis && uv != tpoint{}; }
  void post_upright_block();  // the upper guide goes over the lower one

 private:
  double last_taper_ = 0;
  bool taper_due_ = false;
};

// More than the machine's smallest step from each other.
bool are_apart(const tpoint& a, const tpoint& b);

}  // namespace kv
