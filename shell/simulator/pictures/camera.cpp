#include "shell/simulator/pictures/camera.hpp"

#include "common/geometry/scalar.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
tspot unit(const tspot& way) {
  const double length = std::sqrt(dot(way, way));
  return length > 0 ? 1 / length * way : way;
}
}  // namespace

std::uint32_t shaded(tcolour colour, tshade shade) {
  auto part = [&](int shift) {
    const float level = static_cast<float>(colour >> shift & 255) * shade.own + 255 * shade.white;
    return static_cast<std::uint32_t>(level > 0 ? std::min(level, 255.F) + 0.5F : 0);
  };
  return part(0) << 16 | part(8) << 8 | part(16);
}

tcamera::tcamera(tpixels size, const tbox& window, const tmat3& turned, const tlighting& lighting)
    : size_(size),
      top_left_{window.xmin, window.ymax},
      scale_{size.width / (window.xmax - window.xmin), size.height / (window.ymax - window.ymin)},
      turned_(turned),
      lighting_(lighting),
      light_(unit({lighting.direction.x, lighting.direction.y, lighting.direction.z})),
      highlight_(unit(light_ + tspot{0, 0, 1})) {}

tspot tcamera::turn(const tspot& way) const {
  auto row = [&](std::size_t i) { return dot(tspot{turned_[i][0], turned_[i][1], turned_[i][2]}, way); };
  return {row(0), row(1), row(2)};
}

tspot tcamera::seen(const tspot& place) const {
  // Not quite the middle, through which the edges of round measures would run.
  constexpr double middle_x = 0.50013, middle_y = 0.50029;
  const tspot turned = turn(place);
  return {(turned.x - top_left_.x) * scale_.x - middle_x, (top_left_.y - turned.y) * scale_.y - middle_y, -turned.z};
}

// As OpenGL lights the scene by which the operator sets it.
tshade tcamera::shade(const tspot& normal) const {
  constexpr double all_round = 0.2;
  const tspot turned = unit(turn(normal));
  const double lit = std::max(dot(turned, light_), 0.0), mirrored = std::max(dot(turned, highlight_), 0.0);
  return {static_cast<float>(all_round + lighting_.ambient + lighting_.diffuse * lit),
          static_cast<float>(lit > 0 ? lighting_.specular * std::pow(mirrored, lighting_.shininess) : 0)};
}

int tcamera::chord_count(const tway& way, double beside) const {
  constexpr double tolerance = 0.1, widest = pi / 12, narrowest = pi / 2000;
  if (!way.is_arc()) return 1;
  const double step = std::sqrt(8 * tolerance / ((way.radius + beside) * scale_.x));
  return std::max(static_cast<int>(std::ceil(std::abs(way.sweep) / std::clamp(step, narrowest, widest))), 1);
}

}  // namespace kv
