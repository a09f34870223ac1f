#pragma once
// Follows the blocks of a CNC program as a control does, whatever their dialect, and notes the moves.
#include "common/records/plane_figures.hpp"
#include "exchange/cnc/cnc_formats.hpp"

#include <optional>
#include <vector>

namespace kv {

// `none` follows cycles and zero shifts, whose coordinates are no place to go to; `set_position` goes nowhere either,
// but names the place.
enum class tcnc_motion { none, rapid, linear, clockwise, counter_clockwise, set_position };

struct tcnc_coordinate {
  double value = 0;
  bool increment = false;  // from the current position, whatever the mode
};

// Along the drawing's axes.
struct tcnc_place {
  std::optional<tcnc_coordinate> x, y;
};

// What one block says. Motion and modes hold until another block names them.
struct tcnc_block {
  std::optional<tcnc_motion> motion;
  std::optional<bool> incremental, compensated;
  tcnc_place target, centre;
  std::optional<double> radius;  // negative for more than half a turn
  bool helical = false;          // moves along the tool, too
  bool other_values = false;     // of a cycle, a thread or parameters: its letters needn't be a centre or a corner
  bool unread = false;           // says more about its path than stands here
  bool leaves_work = false;      // to a tool change or the end, on a way that no contour needs

  bool has_centre() const { return centre.x || centre.y; }
};

struct tcnc_move {
  tpoint start, end;
  std::optional<tpoint> middle;  // of an arc
  bool compensated = false, removed = false;
};

class tcnc_moves {
 public:
  tcnc_moves(const tcnc_format& format, bool with_rapids)
      : format_(format), with_rapids_(with_rapids), incremental_(format.incremental) {}

  // False when the drawing lacks something of the block. Throws when the memory does not suffice.
  bool follow(const tcnc_block& block);
  tcnc_motion motion() const { return motion_; }
  bool with_rapids() const { return with_rapids_; }

  // Ends the program.
  const std::vector<tcnc_move>& finish();

 private:
  tpoint place_of(const tcnc_place& place, bool incremental) const;
  std::optional<tpoint> centre_of(const tcnc_block& block, const tpoint& target) const;
  tpoint relative_centre(const tcnc_place& words, const tpoint& target) const;
  tarc arc_about(const tpoint& centre, const tpoint& target) const;
  bool turns_whole(const tcnc_block& block, const tpoint& target) const;
  bool add_move(const tcnc_block& block, const tpoint& target);  // these two answer as `follow`
  bool add_arc(const tcnc_block& block, const tpoint& target);
  void drop_compensated_exits();
  void put_compensated_entries_behind();

  tcnc_format format_;
  bool with_rapids_, incremental_, compensated_ = false;
  tcnc_motion motion_ = tcnc_motion::linear;
  tpoint position_;
  std::vector<tcnc_move> moves_;
};

}  // namespace kv
