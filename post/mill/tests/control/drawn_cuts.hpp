#pragma once
// What a job is to cut, as its drawing tells it.
#include "common/records/telement.hpp"
#include "post/mill/tests/control/mill_control.hpp"

#include <string>
#include <vector>

namespace kv {

// Who keeps the cutter at the side of a compensated path.
enum class tcompensated_by {
  control,          // from the move on that leads there
  program,          // which leads the cutter's centre where moves have heights of their own
  cylinder_offset,  // the program, which leads the cutter's centre
};

struct tdrawing_view {
  tcompensated_by compensation = tcompensated_by::control;
  bool wraps_x = false;  // else Y
  // A wrapped axis turns with the table: by how many of its millimetres for each degree. 0 = the table is another axis.
  double table_way = 0;
  bool from_top = false;  // the first pass runs on the top itself
};

// Pass by pass; a step must go into the depth without rest.
std::vector<tcut> drawn_cuts(const std::vector<telement>& job, const tdrawing_view& view = {});
std::vector<tpoint> drawn_holes(const std::vector<telement>& job, const tdrawing_view& view);
std::map<int, double> drawn_registers(const std::vector<telement>& job);

// The first difference; empty when there is none. The turns of a helix may come in one block or in several. Of a hole
// it tells only whether the tool has come there.
std::string difference(const tmilled& milled, std::vector<tcut> drawn, const std::vector<tpoint>& holes);

}  // namespace kv
