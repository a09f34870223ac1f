#pragma once
// The turning operations. x runs along the spindle and y is the radius. Each makes a machining with the parameters in
// the drawing. After an error the drawing is as it was, but for the marks of finishing.
//
// Errors of all: 256 for damaged parameters and for a depth, pitch or thread angle of 0; 8 for more than a million
// moves; 441 for a profile of which nothing is left.
// Warning 504 of roughing, grooving, cut-off and threading: the tip of the tool points back from the work.
//
// Roughing, finishing and grooving take the marked elements of a profile, or all where none is marked; roughing and
// finishing also what the tool would cut beside them. A copy of the profile hangs on the machining as its derived
// object, and one of the stock on that; an edit starts from these.
#include "cam/lathe/tools/lathe_tool.hpp"
#include "common/records/lathe_parameters.hpp"
#include "drawing/document/document.hpp"

namespace kv {

struct tlathe_result {
  tdrawing_object* object = nullptr;
  int error = 0;
  int warning = 0;  // the operation was made, but the operator should look at it
};

// From a bar whose corner is the limit, or between two contours, of which the one nearer to the limit is the stock.
// 406: the limit is in line with the profile; 302: nothing to rough; 326: the contours don't enclose a region.
tlathe_result lathe_roughing(tdocument& drawing, const tlathe_params& parameters, std::string_view name,
                             const tedge_angles& edges, const tdrawing_object& profile,
                             const tdrawing_object* stock = nullptr);
// Of its contours, whether the stock is below the part, as in a bore; false for damaged ones.
bool stock_lies_below(const tlathe_params& roughing, const tdrawing_object& profile, const tdrawing_object* stock);
// 444 and 275: arcs and corners that the control can't compensate; each gets a mark in the construction.
// Without a side the control compensates on that from which the tool comes. Where it can't, a warning tells that
// nothing is compensated.
tlathe_result lathe_finishing(tdocument& drawing, const tlathe_params& parameters, std::string_view name,
                              const tedge_angles& edges, const tdrawing_object& profile);
// 469: no walls; 441: narrower than the blade; 422: a plunge meets an element twice; 455: neither roughed nor finished.
tlathe_result lathe_grooving(tdocument& drawing, const tlathe_params& parameters, std::string_view name,
                             const tedge_angles& edges, const tdrawing_object& profile);

// 276: the tool doesn't face in that direction.
tlathe_result lathe_facing(tdocument& drawing, const tlathe_params& parameters, std::string_view name);
tlathe_result lathe_cutoff(tdocument& drawing, const tlathe_params& parameters, std::string_view name);

// The machine's cycles do these; their objects hold the outline of the zone, and a summary.
tlathe_result lathe_threading(tdocument& drawing, const tlathe_params& parameters, std::string_view name);
// The external diameter lies farther from the axis, wherever that is drawn. Of equal ones it is the drawing's zero.
bool thread_lies_below_axis(const tlathe_params& threading);
tlathe_result lathe_tapping(tdocument& drawing, const tlathe_params& parameters, std::string_view name);
tlathe_result lathe_drilling(tdocument& drawing, const tlathe_params& parameters, std::string_view name);

// --- contours from a few numbers; 280 where a line has no length. A corner is a radius, or a chamfer when negative.

// A front corner, a line, and a shoulder up to the exit radius.
struct tprofile_macro {
  tpoint start;
  double start_corner = 0;
  tpoint end;
  double end_corner = 0;
  double exit_radius = 0, exit_corner = 0;
};
tlathe_result lathe_profile_macro(tdocument& drawing, const tprofile_macro& macro);

// From the position towards smaller x.
struct tgroove_macro {
  double position = 0, width = 0;
  double top_corner = 0;
  double top_radius = 0, bottom_radius = 0;
  double bottom_corner = 0;
};
tlathe_result lathe_grooving_macro(tdocument& drawing, const tgroove_macro& macro);

}  // namespace kv
