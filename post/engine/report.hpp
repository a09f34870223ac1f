#pragma once
// The report that a post-processor writes for the operator, beside its program. What all machine kinds report alike
// stands here; each kind adds its operations, see milling_report.hpp. A report that can't be written stops no run.
#include "common/records/shared.hpp"
#include "common/translations/ui_texts.hpp"
#include "platform/files/files.hpp"

#include <string>
#include <string_view>

namespace kv {

enum class treport_units { metric, inch };
enum class treport_end { end, start };

// What the ends of the operations add up to.
struct toperation_totals {
  tbox box;
  float zmin = 1e37f, zmax = -1e37f;
  int holes = 0;
  double time = 0, length = 0;

  void add(const toperation_end& operation);
};

class treport {
 public:
  treport(const tpath& path, const tui_texts& texts, int label_width, treport_units units);

  void create();  // before anything is written
  void report_header(std::string_view time, std::string_view company, std::string_view machine,
                     std::string_view sequence, const tpath& document);
  void report_sequence_title(std::string_view title);
  void report_point(treport_end which, const tpoint& point);
  void report_add_note(std::string_view text) { notes_ += text; }
  void report_notes();
  int close();  // the result of writing it; 0 when it couldn't be made

 protected:
  std::string text(int number) const { return ui_text(texts_, number); }
  // "12.500 mm", aligned right in the width.
  std::string length_text(double value, int width = 0) const;
  std::string feed_text(double value) const;
  // Without its unit.
  std::string length_number(double value, int width, int decimals) const;
  std::string length_number(double value, int width) const { return length_number(value, width, decimals_); }

  void line(std::string_view content = {});
  void dashes(int width = 79);
  void rule(int width = 79);  // with an empty line before and after them
  void label(std::string_view name, std::string_view value) { label(name, value, label_width_); }
  void label(std::string_view name, std::string_view value, int width);
  void label(int number, std::string_view value) { label(text(number), value); }
  void time_label(std::string_view behind_label, double minutes);
  // What a closed contour encloses and how it runs (1 counter-clockwise, -1 clockwise, 0 for an open one), and the
  // heading of its heights.
  void profile_lines(int side, bool die);

  // Width of a length in millimetres or inches.
  const int length_width;

 private:
  const tpath path_;
  const tui_texts& texts_;
  const int label_width_, decimals_;
  const double unit_;
  const std::string unit_name_;
  tfile file_;
  std::string notes_;
};

// Aligned right; longer texts take their room.
std::string right_aligned(std::string_view text, int width);

}  // namespace kv
