#pragma once
// Checks machinings against the limits of a machine. The drawing gets their offset paths, coloured, and circles around
// faulty elements. Lengths are millimetres, angles radians.
#include "cam/wire/analysis/checked_path.hpp"
#include "common/translations/ui_texts.hpp"

namespace kv {

struct tedm_analysis_settings : tpath_limits {
  bool check_blending = false;
  double max_offset = 0;  // 0: the largest of the passes of each machining

  bool check_inclination = true;
  double part_height = 0, lower_guide = 10, upper_guide = 10;  // the guides from the table, and from the part
  double max_angle = 0, u_travel = 50, v_travel = 50;
  bool show_movement = true;  // of the wire, in a plane
  double movement_plane = 0;
  double chord_tolerance = 0.005;
};
struct tedm_analysis_result : tpath_result {
  double angle = 0, u_travel = 0, v_travel = 0;  // the largest
};
tedm_analysis_result edm_analysis(tdocument&, std::span<const std::int32_t> machinings, const tedm_analysis_settings&);

struct tmilling_analysis_settings : tpath_limits {
  double z_travel = 100;
};
struct tmilling_analysis_result : tpath_result {
  double z_travel = 0;
};
tmilling_analysis_result milling_analysis(tdocument&, std::span<const std::int32_t> machinings,
                                          const tmilling_analysis_settings&);

// In the operator's units; lines end with CR LF.
std::string edm_analysis_report(const tunits&, const tui_texts&, const tedm_analysis_result&, bool with_inclination);
std::string milling_analysis_report(const tunits&, const tui_texts&, const tmilling_analysis_result&);

}  // namespace kv
