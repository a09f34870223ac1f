#pragma once
// Mills whose depth loops go back to labels, with G40 in a block of its own and G0 in every rapid block.
#include "post/mill/milling_run.hpp"

#include <string_view>

namespace kv {

class tlabel_loop_run : public tmilling_run {
 public:
  // Blanks in comments become `comment_blank`.
  tlabel_loop_run(tpost_job& job, const tmilling_table& table, char comment_blank = ' ');

 protected:
  void post_head_comments();  // the operator's, the date, and the sequence's own
  void post_last_blocks(int end_code);

  void post_leave_work() override;
  void post_comment_line(std::string_view text) override;
  void post_cycle_start() override {}
  // The axis that is wrapped has a small letter.
  void post_beside_word(char axis, double value) override;

 private:
  const char comment_blank_;
};

}  // namespace kv
