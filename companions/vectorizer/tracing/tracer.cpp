#include "companions/vectorizer/tracing/tracer.hpp"

#include "companions/vectorizer/tracing/image_tools.hpp"

#include <cmath>
#include <unordered_set>

namespace kv {
namespace {

// Counter-clockwise, as the image is seen.
constexpr tscreen_point steps[] = {{-1, -1}, {-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}};
constexpr int directions = 8, up = 7;
constexpr int successor(int direction) { return (direction + 1) % directions; }
constexpr int opposite(int direction) { return (direction + directions / 2) % directions; }

class ttracer {
 public:
  ttracer(const tbitmap& image, tscreen_point at) : image_(image), at_(at) {}

  tpoint place() const { return {static_cast<double>(at_.x), static_cast<double>(at_.y)}; }
  // Equal when all that follows is equal.
  std::int64_t state() const { return (std::int64_t{at_.y} * image_.width + at_.x) * directions + direction_; }

  void go_to_edge() {
    while (turn_past(true, successor(back())) == back()) go(up);
  }

  // To the first black neighbour behind the background; false when there is none but the way back.
  bool step() {
    const int background = turn_past(true, successor(back()));
    const int next = background == back() ? up : turn_past(false, background);
    if (background != back() && next == back()) return false;
    go(next);
    return true;
  }

 private:
  int back() const { return opposite(direction_); }
  tscreen_point neighbour(int direction) const { return {at_.x + steps[direction].x, at_.y + steps[direction].y}; }
  bool is_black(tscreen_point at) const {
    return at.x >= 0 && at.x < image_.width && at.y >= 0 && at.y < image_.height &&
           image_.pixels[static_cast<std::size_t>(at.y) * image_.width + at.x] == black_pixel;
  }
  int turn_past(bool black, int direction) const {
    while (direction != back() && is_black(neighbour(direction)) == black) direction = successor(direction);
    return direction;
  }
  void go(int direction) {
    at_ = neighbour(direction);
    direction_ = direction;
  }

  const tbitmap& image_;
  tscreen_point at_;
  int direction_ = up;
};

bool touches(const tpoint& a, const tpoint& b) { return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1; }

}  // namespace

tpoint_list trace_outline(const tbitmap& image, tscreen_point from) {
  constexpr std::size_t fewest_of_a_ring = 4;
  ttracer tracer(image, from);
  tracer.go_to_edge();
  tpoint_list points;
  std::unordered_set<std::int64_t> passed;
  while (tracer.step()) {
    points.push_back({tracer.place()});
    if (points.size() >= fewest_of_a_ring && touches(points.back().at, points.front().at)) {
      if (points.back() != points.front()) points.push_back(points.front());
      break;
    }
    if (!passed.insert(tracer.state()).second) break;  // a ring that never meets the start
  }
  return points;
}

void append_figure(tpoint_list& figures, const tpoint_list& figure) {
  if (!figures.empty() && !figure.empty()) figures.push_back({.kind = pf_end});
  figures.insert(figures.end(), figure.begin(), figure.end());
}

}  // namespace kv
