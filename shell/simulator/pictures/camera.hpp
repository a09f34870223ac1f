#pragma once
// How the simulation's pictures see space: along parallel rays, one through the middle of each pixel.
#include "drawing/display/colours.hpp"
#include "drawing/display/lighting.hpp"
#include "shell/simulator/player/motion.hpp"

#include <cstdint>

namespace kv {

// What the light makes of a surface: parts of its own colour and of white.
struct tshade {
  float own = 0, white = 0;
};
// As a pixel of a bitmap.
std::uint32_t shaded(tcolour colour, tshade shade);

class tcamera {
 public:
  // The window lies in the plane of the turned view.
  tcamera(tpixels size, const tbox& window, const tmat3& turned = mat3_identity(), const tlighting& lighting = {});

  tpixels size() const { return size_; }
  double pixels_per_unit() const { return scale_.x; }
  double pixel_area() const { return 1 / (scale_.x * scale_.y); }

  // x and y in pixels from the top left, whole numbers in their middles; z in millimetres away from the viewer.
  tspot seen(const tspot& place) const;
  bool faces_viewer(const tspot& normal) const { return turn(normal).z > 0; }
  tshade shade(const tspot& normal) const;  // of any length
  // How many chords keep to a way within a tenth of a pixel, also at this distance beside it.
  int chord_count(const tway& way, double beside = 0) const;

 private:
  tspot turn(const tspot& way) const;

  tpixels size_;
  tpoint top_left_, scale_;
  tmat3 turned_;
  tlighting lighting_;
  tspot light_, highlight_;
};

// Calls `piece(from, to)` for what lies between two parts of a way on each of its chords.
template <class Piece>
void for_each_chord(int count, double from, double to, Piece piece) {
  for (int chord = static_cast<int>(from * count); chord < count && chord < to * count; ++chord) {
    const double start = 1.0 * chord / count, end = (chord + 1.0) / count;
    piece(from > start ? from : start, to < end ? to : end);
  }
}

// What `at(part)` gives, drawn straight between the ends of the chords: so a way cuts the same, whatever its steps are.
template <class At>
auto on_chords(int count, double part, At at) {
  const int chord = part < 1 ? static_cast<int>(part * count) : count - 1;
  return between(at(1.0 * chord / count), at((chord + 1.0) / count), part * count - chord);
}
inline tspot place_on_chords(const tway& way, int count, double part) {
  return on_chords(count, part, [&](double node) { return way.at(node); });
}

}  // namespace kv
