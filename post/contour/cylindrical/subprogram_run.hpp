#pragma once
// Cylindrical grinders that call the contour for grinding as subprogram 22, and the one for dressing as 11.
#include "post/contour/cylindrical/cylindrical_run.hpp"

#include <memory>
#include <string_view>
#include <utility>

namespace kv {

class tsubprogram_run : public tcylindrical_run {
 public:
  tsubprogram_run(tpost_job& job, tx_axis x_axis);

 private:
  void post_program_start() override;
  void post_first_move() override;
  void post_program_end() override;

  std::pair<int, int> wheel_;  // and its register, as last written
};

template <tx_axis x_axis>
tpost_description subprogram_grinder(std::string_view name, std::string_view names, int help_number) {
  return {.name = name,
          .names = names,
          .process = machine_mill,
          .comment_limit = 20,
          .help_number = help_number,
          .fields = "edit 102 @comment width 40\n",
          .controls = {cylindrical_controls("@arcs_with_r")},
          .make = [](tpost_job& job) -> std::unique_ptr<tpost_run> {
            return std::make_unique<tsubprogram_run>(job, x_axis);
          }};
}

}  // namespace kv
