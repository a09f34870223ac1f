#pragma once
// The words and small blocks of a lathe program. The drawing's x runs along the spindle and is the machine's Z; its y
// is a radius and becomes X.
#include "common/records/lathe.hpp"
#include "post/engine/sequence_run.hpp"
#include "post/lathe/lathe_settings.hpp"

#include <span>
#include <string_view>

namespace kv {

class tlathe_words : public tsequence_run {
 public:
  // With tools in front of the spindle, X points to the operator: the drawing's y turns round.
  tlathe_words(tpost_job& job, const tword_table& words, bool front_tools);

 protected:
  // X and Y of the drawing, left out where the tool stands there, and the centre I of an arc. Whatever else is a number
  // goes through post_write_number().
  virtual void post_write_axis(char axis, double value);
  void post_write_xy(const tpoint& point);
  double x_factor;  // from a radius to X
  int x_direction() const { return front_tools_ ? -1 : 1; }

  void post_set_arc(bool clockwise);  // G2 or G3
  void post_set_compensation(tipo_compen side) override;
  void post_set_feed(double feed) override;
  void forget_feed() { last_feed_ = 0; }  // the next one is written again
  void post_write_speed(int speed);
  virtual void post_write_tool(int tool, int offset);

  // Blocks that switch something, where it isn't so already.
  void post_set_coolant(bool on);
  void post_tailstock(bool on);
  // The lines that the operator has written for a place in the program.
  void post_user_block(std::string_view name, tblock_use use = tblock_use::any, std::span<const float> values = {});

  const tlathe_settings settings;
  int tool_number = 0, tool_offset = 0;  // in the last tool word, 0 = none
  int spindle_speed = 0;                 // the last S
  bool coolant_on = false;

  // Where the program has the tool. A coordinate is `nowhere` until it is written.
  static constexpr double nowhere = 99999.9;
  tpoint position{nowhere, nowhere};
  bool is_away_from(const tpoint& point, double distance) const;  // in x or in y

 private:
  const bool front_tools_;
  double last_feed_ = nowhere;
  bool tailstock_on_ = false;
};

}  // namespace kv
