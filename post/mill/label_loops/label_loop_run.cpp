#include "post/mill/label_loops/label_loop_run.hpp"

#include "common/text/format.hpp"
#include "post/engine/program_name.hpp"

#include <string>

namespace kv {

tlabel_loop_run::tlabel_loop_run(tpost_job& of, const tmilling_table& table, char comment_blank)
    : tmilling_run(of, table), comment_blank_(comment_blank) {
  words.modal_rapid = false;
  dialect.compensation.off_alone = true;
  dialect.arcs.absolute_centres = dialect.arcs.zero_centres = true;
  dialect.plunge.timed_at_middle = true;
  dialect.length_offset_code = 0;
}

void tlabel_loop_run::post_head_comments() {
  post_comment(job.comment);
  post_comment(job.sequence_time);
  post_comment_block();
}

void tlabel_loop_run::post_leave_work() {
  tmilling_run::post_leave_work();
  if (tool_number != 0) time.time_add_tool_change();
}

void tlabel_loop_run::post_last_blocks(int end_code) {
  post_park();
  post_m_block(end_code);
}

void tlabel_loop_run::post_comment_line(std::string_view text) {
  std::string joined = comment_safe(text);
  replace_char(joined, ' ', comment_blank_);
  tmilling_run::post_comment_line(joined);
}

void tlabel_loop_run::post_beside_word(char axis, double value) { post_write_number(lower_char(axis), value); }

}  // namespace kv
