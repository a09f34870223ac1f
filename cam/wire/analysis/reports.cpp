#include "cam/wire/analysis/path_analysis.hpp"
#include "common/text/format.hpp"

namespace kv {

namespace {

namespace text {
constexpr int problems = 290, no_problems = 352, title = 353, x_travel = 354, y_travel = 355, z_travel = 369;
constexpr int inclination = 356, angle = 357, u_travel = 358, v_travel = 359;
}  // namespace text

constexpr std::pair<tfindings, int> finding_texts[] = {
    {finding::inverted, 291},        {finding::radius_too_small, 292},
    {finding::too_short, 293},       {finding::no_blending_radius, 294},
    {finding::not_reconnected, 295}, {finding::x_travel, 296},
    {finding::y_travel, 297},        {finding::z_travel, 370},
    {finding::entry_too_short, 298}, {finding::exit_too_short, 299},
    {finding::wire_angle, 300},      {finding::u_travel, 350},
    {finding::v_travel, 351}};

struct treport_lines {
  const tunits& units;
  const tui_texts& texts;

  std::string line(int number, const std::string& rest = "") const { return ui_text(texts, number) + rest + "\r\n"; }

  std::string length(int number, double value) const {
    return line(number, " : " + real_to_str(units.length_to_user(value), units.decimals_of_length()) + " " +
                            units.linear_unit_name());
  }

  std::string angle(int number, double value) const {
    return line(number, " : " + real_to_str(units.angle_to_user(value), units.decimals_of_angle()) + " " +
                            units.angular_unit_name());
  }

  std::string report(const tpath_result& result, const std::string& own_lines) const {
    std::string all = line(text::title) + length(text::x_travel, result.x_travel()) +
                      length(text::y_travel, result.y_travel()) + own_lines + "\r\n";
    if (result.findings == 0) return result.error == 0 ? all + line(text::no_problems) : all;
    all += line(text::problems, ":");
    for (const auto& [found, number] : finding_texts)
      if (result.findings & found) all += line(number);
    return all;
  }
};

}  // namespace

std::string edm_analysis_report(const tunits& units, const tui_texts& texts, const tedm_analysis_result& result,
                                bool with_inclination) {
  const treport_lines lines{units, texts};
  if (!with_inclination) return lines.report(result, "");
  return lines.report(result, "\r\n" + lines.line(text::inclination) + lines.angle(text::angle, result.angle) +
                                  lines.length(text::u_travel, result.u_travel) +
                                  lines.length(text::v_travel, result.v_travel));
}

std::string milling_analysis_report(const tunits& units, const tui_texts& texts,
                                    const tmilling_analysis_result& result) {
  const treport_lines lines{units, texts};
  return lines.report(result, lines.length(text::z_travel, result.z_travel));
}

}  // namespace kv
