#pragma once
// Ramps on which a tool that can't plunge goes down to where its path begins.
#include "cam/paths/moves.hpp"
#include "drawing/document/object.hpp"

#include <optional>
#include <span>

namespace kv {

// The room for a ramp: a level trram from its free end to the start of the path. ramp_zigzag() makes moves of it.
telement ramp_record(const tpoint& free_end, const tpoint& path_start);

// The longest free way to the point among the contours, the boundary first and the islands running the other way. None,
// which is error 446, when it is not longer than the least length.
std::optional<telement> find_ramp_direction(double least_length, const tpoint& point,
                                            std::span<tdrawing_object* const> contours);

// Where the path begins with a ramp record, strokes to and fro take its place. They fall at the angle from the top by
// one pass and end at the start of the path. 0, or 8 for too many.
int ramp_zigzag(tmoves& path, double top, double pass_depth, double angle);

}  // namespace kv
