#pragma once
// The report of a wire-EDM sequence: its operations with their passes, the totals, and the offset registers.
#include "common/records/wire_edm.hpp"
#include "post/engine/report.hpp"
#include "post/wire/offset_registers.hpp"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// What the ends of the operations add up to. Inclinations keep their sign.
struct twire_totals {
  twire_end sum;
  double time = 0, length = 0;

  void add(const twire_end& operation);
};

class twire_report : public treport {
 public:
  twire_report(const tpath& path, const tui_texts& texts, treport_units units = treport_units::metric);

  // Operations count from 1, in the order of their titles.
  void report_keep_title(std::string_view title);
  int operation_count() const { return static_cast<int>(titles_.size()); }

  // For what only one machine tells.
  void edm_report_write_line(std::string_view content = {}) { line(content); }
  using treport::length_text;

  void report_wire_record(const twire_pass& pass);
  void report_keep_wire(const twire_pass& pass);
  void report_operation_start(const twire_heights& heights, int block);
  void report_operation_end();
  void report_times(const twire_end& operation);

  // A machine that keeps its wire upright leaves the angles out.
  void report_totals(const twire_totals& totals, int blocks, std::int64_t characters, bool with_angles = true);
  // The same for mills that report like this: nothing is inclined.
  void report_times(const toperation_end& operation);
  void report_totals(const toperation_totals& totals, int blocks, std::int64_t characters);
  void report_offset_values(const toffset_registers& registers, char letter);
  // The operations that use each register, under the text with the number `title`.
  void report_offset_users(const toffset_registers& registers, char letter, int title = 160);

 private:
  void report_times(std::string_view behind_labels, double length, double minutes);
  void report_extents(const tbox& box, double length, double minutes);
  void report_size(int blocks, std::int64_t characters);

  std::vector<std::string> titles_;
  std::map<int, twire_pass> passes_;  // of the operation, without those that come in another phase
};

}  // namespace kv
