#include "companions/vectorizer/tracing/points.hpp"

#include "common/text/format.hpp"

namespace kv {

std::string points_file_text(const tpoint_list& points, int image_height, float mm_per_pixel) {
  constexpr std::string_view end_of_chain = "F\r\n";
  std::string text;
  for (const auto& [at, kind] : points) {
    if (kind == pf_end) {
      text += end_of_chain;
      continue;
    }
    const std::string line = "C," + real_to_str(at.x * mm_per_pixel, 3) + "," +
                             real_to_str((image_height - at.y) * mm_per_pixel, 3) + "\r\n";
    text += line;
    if (kind == pf_corner) text.append(end_of_chain).append(line);
  }
  return text;
}

}  // namespace kv
