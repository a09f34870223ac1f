#pragma once
// MCS controls, in ISO or in plain language: every block begins with a colon, loops go back to "LBS" labels, and tool,
// offset and speed are each written when they change.
#include "post/mill/milling_run.hpp"

#include <string_view>

namespace kv {

class tmcs_run : public tmilling_run {
 public:
  // `ramp_head` is a block of a loop whose passes begin on a ramp: it keeps the level before.
  tmcs_run(tpost_job& job, const tmilling_table& table, std::string_view ramp_head);

 protected:
  virtual void post_tool_call() = 0;  // with its offset register
  virtual void post_lift_to_change(bool at_end) = 0;
  virtual void post_function_block(int m_code) { post_m_block(m_code); }

  void call_tool();
  void post_load_tool() override;
  void post_same_tool() override;
  void post_tool_change_retract(bool at_end) override;
  void post_halt() override { post_function_block(0); }
  void post_program_end() override;

  void post_begin_block(bool /*numbered*/ = false) override { post_write(":"); }
  void post_title(std::string_view /*title*/) override {}  // it follows the first positioning
  void post_loop_head() override;
  double tool_size() const override { return tool_record.comp_value; }

 private:
  const std::string_view ramp_head_;
  int register_ = 0;  // of the last call
};

}  // namespace kv
