#pragma once
// Paths for a control that repeats a range of blocks with "L01": only the plunge of each further pass is written. A
// ramp is in increments, so that it fits every level. The control makes the way into and out of a compensated contour
// itself.
#include "post/mill/milling_run.hpp"

#include <array>

namespace kv {

class tblock_repeat_run : public tmilling_run {
 public:
  tblock_repeat_run(tpost_job& job, const tmilling_table& table);

 protected:
  void post_dispatch_record(const telement& record) override;
  void post_same_tool() override;
  void post_write_axis(char axis, double value) override;
  void post_set_feed(double feed) override;
  void post_coolant(bool on) override;

 private:
  void post_write_rotary(char axis, double coordinate, bool first) override;
  void post_beside_word(char axis, double value) override;
  std::string xy_words(const tpoint& point);
  void post_height(double z);  // with the length offset
  void post_offset(int number);
  void post_increments(bool on);

  void post_line(const telement& record) override;
  void post_arc(const telement& record) override;
  void post_param_move(const tposition& to, double feed) override;
  bool post_lead(const telement& record);  // false for any other move
  void post_contour_approach(const telement& line);
  void post_contour_departure(const telement& record);
  void post_lead_form(double angle, double length, double radius);

  void post_operation_start() override {
    if (!starts_in_z()) post_pass_start(false);
  }
  void post_approach_words(int tool) override;
  void post_retract_words() override;
  void post_pass_start(bool numbered) override;
  void post_plunge(bool ramp) override;
  void post_level(bool ramp, bool contour);
  bool end_path() override;
  void post_repeats(int last_block);

  struct tcontour {
    bool compensated = false, entered = false, left = false;
  } contour_;
  telement last_move_;
  std::array<double, 3> last_{};  // X, Y and Z, from which increments count
  bool increments_ = false;

  // Of the pass that was written last.
  int first_block_ = 0;
  bool begins_on_ramp_ = false;
  bool has_heights_ = false;  // which would be the same in every repetition
  bool before_pass_ = true, is_further_pass_ = false;
};

}  // namespace kv
