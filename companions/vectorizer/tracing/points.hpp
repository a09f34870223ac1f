#pragma once
// The points of traced outlines, in pixels of the image; y grows downwards.
#include "common/records/plane_figures.hpp"

#include <cstdint>
#include <string>
#include <vector>

namespace kv {

// A corner is a point, too. An end stands between two figures, and has no place.
enum tpoint_kind : std::uint8_t { pf_point, pf_corner, pf_deleted, pf_end };

namespace tracing {
struct tpoint_record {
  tpoint at;
  tpoint_kind kind = pf_point;
  friend bool operator==(const tpoint_record&, const tpoint_record&) = default;
};
}  // namespace tracing
using tpoint_list = std::vector<tracing::tpoint_record>;

// A points file: millimetres from the image's lower left corner, and a chain of its own from each corner on.
std::string points_file_text(const tpoint_list&, int image_height, float mm_per_pixel);

}  // namespace kv
