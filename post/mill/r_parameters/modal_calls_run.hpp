#pragma once
// Fixed cycles as modal calls with lists of values, "MCALL CYCLE81(10,0,2,-15)"; each hole then is a position.
#include "post/mill/r_parameters/r_parameter_run.hpp"

#include <initializer_list>

namespace kv {

class tmodal_calls_run : public tr_parameter_run {
 public:
  using tr_parameter_run::tr_parameter_run;

 private:
  void post_next_cycle(const thole& /*hole*/) override { post_cycle_end(); }
  void post_cycle_end() override { post_blocks(" MCALL "); }
  void post_drill_point(const thole& hole) override;
  void post_drill(const thole& hole) override;
  void post_bore(const thole& hole) override;
  void post_tap(const thole& hole) override;

  void post_call(int cycle, const thole& hole);  // with the four heights that all begin with
  void post_values(std::initializer_list<double> values);
};

}  // namespace kv
