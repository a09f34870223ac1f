#pragma once
// What build_milling_toolpath() hands to the generator of an operation, and takes back from it. A generator is
//
//   int generator(tmilling_job& job, std::vector<tdrawing_object*> contours);
//
// It answers the error; the contours are work copies in job.scratch, its own to change. It needn't tidy the scratch
// document up, and may throw std::bad_alloc, which becomes error 8. The builder gives the moves their final colour.
#include "cam/milling/frame/outlines.hpp"
#include "cam/paths/lead_shape.hpp"
#include "cam/paths/moves.hpp"
#include "cam/warnings.hpp"
#include "common/records/milling_parameters.hpp"
#include "drawing/view/view.hpp"

namespace kv {

// A warning of profiles and pockets.
inline constexpr int section_not_followed = 438;  // the wall will differ from its section profile

struct tmilling_job {
  tdocument& drawing;              // only for section profiles, and for problem marks in its construction object
  tgraphic_view& scratch;          // for copies, offsets and rings
  tmilling_parameters parameters;  // as the generator leaves them, they become those of the path
  double top = 0, bottom = 0;      // likewise the heights of the path and of its image
  tpath_colours colours;
  tmoves path;
  twarnings warnings;

  const toutlines* outlines = nullptr;      // null for a contour that is milled alone
  const tdrawing_object* source = nullptr;  // its own contour among them
};

}  // namespace kv
