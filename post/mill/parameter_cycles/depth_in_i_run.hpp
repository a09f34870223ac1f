#pragma once
// A mill whose fixed cycles begin at Z and end at I: G81 and G82, G83 with J equal pecks, G69 with pecks that get
// smaller, G84 to G86.
#include "post/mill/milling_run.hpp"

namespace kv {

class tdepth_in_i_run : public tmilling_run {
 public:
  using tmilling_run::tmilling_run;

 protected:
  bool has_g69 = false;
  bool called_by_m75 = false;  // behind every hole; the machine drills by itself, so a drill gets only X and Y

 private:
  void post_cycle_start() override {}
  void post_drill_point(const thole& hole) override;
  void post_next_hole(const thole& hole) override;
  void post_drill(const thole& hole) override;
  void post_bore(const thole& hole) override;
  void post_tap(const thole& hole) override;

  void post_cycle_head(int code, const thole& hole);  // up to Z
  void post_equal_pecks(const thole& hole);
  void post_deep_drilling(const thole& hole);
  void post_dwell();
};

}  // namespace kv
