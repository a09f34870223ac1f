#include "shell/verification/measures.hpp"

#include "common/text/format.hpp"
#include "platform/gui/clipboard.hpp"

namespace kv {

std::string length_text(const tunits& units, double millimetres) {
  return real_to_str(units.length_to_user(millimetres), units.decimals_of_length());
}

std::string coordinates_text(const tunits& units, const tpoint& point) {
  return length_text(units, point.x).substr(0, 20) + "," + length_text(units, point.y).substr(0, 10);
}

void copy_point_coordinates(const tunits& units, const tpoint& point) {
  copy_to_clipboard(coordinates_text(units, point));
}

}  // namespace kv
