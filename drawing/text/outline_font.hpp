#pragma once
// The letters of the outline fonts that are installed on the machine.
#include "common/records/plane_figures.hpp"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// A cubic curve by its control points.
using tbezier = std::array<tpoint, 4>;

struct toutline_part {
  tbezier curve;  // of a straight part only the ends count
  bool straight = false;
};
using tcontour = std::vector<toutline_part>;  // closed

// In units of the font's height above the baseline.
struct tglyph_outline {
  double advance = 0;
  std::vector<tcontour> contours;
};

// The names of the faces, sorted.
std::vector<std::string> installed_faces();

class toutline_font {
 public:
  // By the name of its face and a weight such as 400 (regular) or 700 (bold). Null when there is none.
  static std::unique_ptr<toutline_font> installed(std::string_view face, int weight = 400, bool italic = false);
  ~toutline_font();
  toutline_font(const toutline_font&) = delete;
  toutline_font& operator=(const toutline_font&) = delete;

  bool has(char32_t character) const;
  // Of a character that the font lacks: the font's sign for that.
  tglyph_outline outline(char32_t character) const;

 private:
  struct tlibrary;
  explicit toutline_font(std::unique_ptr<tlibrary> library);
  std::unique_ptr<tlibrary> library_;
};

}  // namespace kv
