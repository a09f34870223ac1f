#pragma once
// The report of a lathe sequence: its operations with their tools, the totals, and the table of the tools.
#include "common/records/lathe.hpp"
#include "post/engine/report.hpp"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace kv {

class tlathe_report : public treport {
 public:
  tlathe_report(const tpath& path, const tui_texts& texts, treport_units units = treport_units::metric);

  void report_tool_description(const tlathe_tool& tool);
  // False when the tool's number has another name already, or its offset register another nose radius.
  bool report_register_tool(const tlathe_tool& tool, std::string_view name);
  void report_operation_end();
  void report_times(const toperation_end& operation);

  void report_totals(const toperation_totals& totals, int blocks, std::int64_t characters);
  // With what the control calls the orientations 0, 1 ... of a tool's tip; it calls the ones without an entry 0.
  // Without any codes the column stays empty.
  void report_tool_table(std::span<const int> orientation_codes);

 private:
  static constexpr int highest_number = 99;
  struct treport_tool {
    std::string name;
    int first_register = 0, second_register = 0, orientation = 0;
  };

  bool register_values(const tlathe_tool& tool);
  // A text that holds a label and its unit.
  void label_with_unit(int number, double value, int decimals = 3);
  void speed_limit();
  void general_tool();
  void grooving_tool();

  std::array<treport_tool, highest_number + 1> tools_{};
  std::array<float, highest_number + 1> register_values_;  // -1 = unknown
  tlathe_tool tool_;
  std::string tool_name_;
  int operation_count_ = 0;
};

}  // namespace kv
