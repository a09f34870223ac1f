#include "post/contour/cylindrical/subprogram_run.hpp"

#include "common/text/format.hpp"
#include "post/engine/program_name.hpp"

#include <utility>

namespace kv {

tsubprogram_run::tsubprogram_run(tpost_job& of, tx_axis x_axis) : tcylindrical_run(of, cylindrical_table(x_axis), 'R') {
  words.comment_open = "; ";
  words.comment_close = "";
}

void tsubprogram_run::post_program_start() {
  post_write("%");
  post_text_line(upper_str(line_safe(job.comment)));
  post_comment_block();
  post_block([&] { post_write(dresses() ? "(SUB 11)" : "(SUB 22)"); });
  post_g_block(90);
}

void tsubprogram_run::post_first_move() {
  post_block([&] {
    post_write_code('T', tool.number);
    post_write_code('D', tool.comp_register);
  });
  const std::pair<int, int> wheel{tool.number, tool.comp_register};
  if (std::exchange(wheel_, wheel) != wheel) position = no_position;  // each stands elsewhere
  post_rapid_to(start_point);
  post_comment(operation_title);
}

void tsubprogram_run::post_program_end() { post_text_line("(RET)"); }

}  // namespace kv
