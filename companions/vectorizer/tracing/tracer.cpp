#include "companions/vectorizer/tracing/tracer.hpp"

#include "companions/vectorizer/tracing/image_tools.hpp"

#include <algorithm>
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

  // To the first black neighbour behind the background, or back where there is no other; false when there is none.
  bool step() {
    const int next = turn_past(false, turn_past(true, successor(back())));
    if (!is_black(neighbour(next))) return false;
    go(next);
    return true;
  }

  // Whether it lies in a square of four black pixels, as next to nothing of a thin line does.
  bool is_in_region() const {
    for (int side = 1; side < directions; side += 2) {
      const int corner = successor(side), other_side = successor(corner);
      if (is_black(neighbour(side)) && is_black(neighbour(corner)) && is_black(neighbour(other_side))) return true;
    }
    return false;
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

// Whether so many points have come back beside the first.
bool is_ring(const tpoint_list& points, std::size_t count) {
  constexpr std::size_t fewest = 4;
  return count >= fewest && touches(points[count - 1].at, points[0].at);
}

// How many points of a whole round lead to the first end of a line.
std::size_t points_of_line(const tpoint_list& round) {
  std::size_t count = std::min<std::size_t>(round.size(), 2);
  while (count < round.size() && !is_ring(round, count) && round[count - 2] != round[count]) ++count;
  return count;
}

// How many go around a region. In a pointed tip they may pass the first one more than once.
std::size_t points_of_region(const tpoint_list& round) {
  std::size_t count = round.size();
  while (is_ring(round, count - 1)) --count;
  return count;
}

}  // namespace

tpoint_list trace_outline(const tbitmap& image, tscreen_point from) {
  ttracer tracer(image, from);
  tracer.go_to_edge();
  tpoint_list points;
  std::size_t in_region = 0;
  std::unordered_set<std::int64_t> passed;
  while (tracer.step() && passed.insert(tracer.state()).second) {
    points.push_back({tracer.place()});
    if (tracer.is_in_region()) ++in_region;
  }
  const bool is_line = in_region <= points.size() / 4;  // also where lines cross
  const std::size_t count = is_line ? points_of_line(points) : points_of_region(points);
  const bool is_closed = is_ring(points, count);
  points.resize(count);
  if (is_closed && points.back() != points.front()) points.push_back(points.front());
  return points;
}

void append_figure(tpoint_list& figures, const tpoint_list& figure) {
  if (!figures.empty() && !figure.empty()) figures.push_back({.kind = pf_end});
  figures.insert(figures.end(), figure.begin(), figure.end());
}

}  // namespace kv
