#include "post/engine/report.hpp"

#include "common/text/format.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

void toperation_totals::add(const toperation_end& operation) {
  box = {std::min(box.xmin, operation.box.xmin), std::min(box.ymin, operation.box.ymin),
         std::max(box.xmax, operation.box.xmax), std::max(box.ymax, operation.box.ymax)};
  zmin = std::min(zmin, operation.zmin);
  zmax = std::max(zmax, operation.zmax);
  holes += operation.holes;
  time += operation.time;
  length += operation.length;
}

treport::treport(const tpath& path, const tui_texts& texts, int label_width, treport_units units)
    : length_width(units == treport_units::metric ? 7 : 5),
      path_(path),
      texts_(texts),
      label_width_(label_width),
      decimals_(units == treport_units::metric ? 3 : 5),
      unit_(units == treport_units::metric ? 1 : 25.4),
      unit_name_(ui_text(texts, units == treport_units::metric ? 140 : 141)) {}

void treport::create() { file_.open(path_, topen::create); }

int treport::close() { return file_.is_open() ? file_.close() : 0; }

std::string right_aligned(std::string_view text, int width) { return pad_between({}, text, width); }

std::string treport::length_number(double value, int width, int decimals) const {
  return right_aligned(real_to_str(value / unit_, decimals), width);
}

std::string treport::length_text(double value, int width) const {
  return length_number(value, width) + " " + unit_name_;
}

std::string treport::feed_text(double value) const { return length_number(value, 0, 0) + " " + unit_name_ + text(227); }

void treport::line(std::string_view content) {
  file_.write(content);
  file_.write("\r\n");
}

void treport::dashes(int width) { line(repeat_char(width, '-')); }

void treport::rule(int width) {
  line();
  dashes(width);
  line();
}

void treport::label(std::string_view name, std::string_view value, int width) {
  line(pad_between(name, ": ", width).append(value));
}

void treport::time_label(std::string_view behind_label, double minutes) {
  double whole = std::trunc(minutes);
  std::string seconds = real_to_str((minutes - whole) * 60, 1);
  if (seconds == "60.0") ++whole, seconds = "0.0";
  label(text(242).append(behind_label), real_to_str(whole, 0) + " " + text(201) + " " + seconds + " " + text(151));
}

void treport::profile_lines(int side, bool die) {
  if (side == 0) {
    label(212, text(218));
  } else {
    label(212, text(die ? 214 : 213));
    label(215, text(side > 0 ? 216 : 217));
  }
  line();
  line(text(219) + ":");
}

void treport::report_header(std::string_view time, std::string_view company, std::string_view machine,
                            std::string_view sequence, const tpath& document) {
  constexpr int header_width = 12;
  line(text(205));
  line();
  label(text(206), company, header_width);
  label(text(207), time, header_width);
  label(text(208), document.text().append(" / ").append(sequence), header_width);
  label(text(209), machine, header_width);
}

void treport::report_sequence_title(std::string_view title) {
  rule();
  line();
  label(210, title);
}

void treport::report_point(treport_end which, const tpoint& point) {
  label(text(236) + " " + text(which == treport_end::start ? 238 : 237),
        length_number(point.x, 0) + "," + length_text(point.y));
}

void treport::report_notes() {
  if (notes_.empty()) return;
  rule();
  line(text(282));
  line();
  line(notes_);
}

}  // namespace kv
