#include "post/mill/parameter_cycles/depth_in_i_run.hpp"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

constexpr double same_value = 1e-5;

}  // namespace

void tdepth_in_i_run::post_drill_point(const thole& hole) {
  tmilling_run::post_drill_point(hole);
  if (called_by_m75) post_m_block(75);
}

void tdepth_in_i_run::post_next_hole(const thole& hole) {
  tmilling_run::post_next_hole(hole);
  if (called_by_m75) post_m_block(75);
}

void tdepth_in_i_run::post_cycle_head(int code, const thole& hole) {
  if (code != 0) post_write_g(code);
  post_write_g(98);
  post_hole_xy(hole);
  post_write_axis('Z', double{hole.top} + info_record.distance);
}

void tdepth_in_i_run::post_dwell() {
  if (dwells()) post_write_int('K', whole_number(cycle_record.dwell * 100.0));
}

void tdepth_in_i_run::post_drill(const thole& hole) {
  if (called_by_m75) return post_hole_xy(hole);
  bool equal_pecks = std::fabs(cycle_record.smallest_peck - cycle_record.largest_peck) < same_value;
  bool is_plain = cycle_record.full_retract && equal_pecks && !(pecks(hole) && dwells());
  // Without a peck G69 would have no step to drill with.
  if (has_g69 && !is_plain && cycle_record.largest_peck > 0) {
    post_deep_drilling(hole);
  } else if (pecks(hole)) {
    post_equal_pecks(hole);
  } else {
    post_cycle_head(dwells() ? 82 : 81, hole);
    post_write_number('I', hole.bottom);
    post_dwell();
  }
  post_write_number('F', cycle_record.feed);
}

void tdepth_in_i_run::post_equal_pecks(const thole& hole) {
  double way = double{hole.top} + info_record.distance - hole.bottom;
  int count = std::max(whole_number(std::trunc(way / cycle_record.largest_peck - 0.01)) + 1, 1);
  post_cycle_head(83, hole);
  post_write_number('I', -way / count);
  post_write_int('J', count);
  post_dwell();
}

void tdepth_in_i_run::post_deep_drilling(const thole& hole) {
  double largest = cycle_record.largest_peck, smallest = cycle_record.smallest_peck, distance = info_record.distance;
  post_cycle_head(69, hole);
  post_write_number('I', hole.bottom);
  post_write_number('B', largest);
  post_write_number('C', 1);
  post_write_number('D', distance);
  post_write_number('H', cycle_record.full_retract ? hole.top + distance : distance);
  post_write_number('J', cycle_record.full_retract ? 0 : 99);
  post_dwell();
  post_write_number('L', smallest);
  // Each peck is R times the one before.
  double depth = double{hole.top} - hole.bottom;
  double count = std::trunc((depth + same_value) * 2 / (largest + smallest) - same_value) + 1;
  post_write_number('R', std::pow(smallest / largest, 1 / count));
}

void tdepth_in_i_run::post_bore(const thole& hole) {
  bool down = cycle_record.feed_down, up = cycle_record.feed_up;
  if (up && !down) refuse(fault::no_such_cycle);
  post_cycle_head(up ? 85 : down ? 86 : 0, hole);
  post_write_number('I', hole.bottom);
  post_dwell();
  post_write_number('F', cycle_record.feed);
}

void tdepth_in_i_run::post_tap(const thole& hole) {
  post_cycle_head(84, hole);
  post_write_number('I', hole.bottom);
  post_write(cycle_record.full_retract ? "R0" : "R1");
  post_write_number('F', tapping_feed(hole));
}

}  // namespace kv
