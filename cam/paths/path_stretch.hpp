#pragma once
// The stretch of a path between two of its points.
#include "drawing/document/object.hpp"

#include <memory>

namespace kv {

// A path without a name and in no document, from the first point to the second, against the path's direction if need
// be. Each point counts where the path passes it first. Null when one is not on the path. Throws std::bad_alloc.
std::unique_ptr<tdrawing_object> extract_path_segment(const tdrawing_object& path, const tpoint& from,
                                                      const tpoint& to);

}  // namespace kv
