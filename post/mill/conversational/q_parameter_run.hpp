#pragma once
// What Heidenhain-type controls share, whether they are programmed in plain language or in G words: a program has a
// name and tells its stock; a cycle is defined first, and called at each hole.
#include "post/mill/milling_run.hpp"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Without what its two languages say in their own words.
tmilling_table q_parameter_table();

class tq_parameter_run : public tmilling_run {
 public:
  tq_parameter_run(tpost_job& job, const tmilling_table& table);

 protected:
  std::string program_name();  // the operator's program number, in at most 8 capitals

  // The size of the stock. The program holds these fields, "X+0000.000 Y+0000.000 Z+0000.000", until its end.
  void post_lowest_corner(std::string_view fields);
  void post_highest_corner();
  void post_fill_blank_form();

  void post_write_value(std::string_view before, double value);
  void post_tool_definition(double radius);  // behind the tool's number: its length, too
  double tool_size() const override;         // its diameter
  virtual void post_change_position(int m_code);
  void post_operation_start() override;
  void post_program_stop() override;
  void post_dispatch_record(const telement& record) override;

  // Cycles with parameters.
  struct tcycle_line {
    int parameter;  // Q
    double value;
    std::string_view comment;
  };
  tcycle_line safety_line() const;                                                        // Q200
  tcycle_line depth_line(const thole& hole) const;                                        // Q201
  tcycle_line surface_line(const thole& hole) const;                                      // Q203
  tcycle_line retract_line(const thole& hole) const;                                      // Q204
  std::vector<tcycle_line> drilling_lines(const thole& hole, double retract_feed) const;  // cycles 200 and 203
  std::vector<tcycle_line> boring_lines(const thole& hole) const;                         // cycles 201 and 202
  // Such a cycle positions the tool itself: it is called where the tool stands above the hole. Others are called at the
  // safety distance.
  bool called_above = false;
  double signed_pitch(const thole& hole) const;  // by the spindle's direction

  void post_cycle_start() override {}
  void post_drill_point(const thole& hole) override;
  void post_cycle_end() override {}

 private:
  tstock_box machine_stock() const;

  std::int64_t lowest_corner_ = 0, highest_corner_ = 0;  // places of the first field of each; 0 = none
};

}  // namespace kv
