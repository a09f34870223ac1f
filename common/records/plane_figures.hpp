#pragma once
// The plane geometry records. Lengths are millimetres, angles radians, counter-clockwise from the positive x axis.

namespace kv {

struct tpoint {
  double x = 0, y = 0;
  friend bool operator==(const tpoint&, const tpoint&) = default;
};

// A point is also the way to it from the origin.
constexpr tpoint operator+(const tpoint& a, const tpoint& b) { return {a.x + b.x, a.y + b.y}; }
constexpr tpoint operator-(const tpoint& a, const tpoint& b) { return {a.x - b.x, a.y - b.y}; }
constexpr tpoint operator*(double factor, const tpoint& a) { return {factor * a.x, factor * a.y}; }
constexpr double dot(const tpoint& a, const tpoint& b) { return a.x * b.x + a.y * b.y; }
// Positive when b points to the left of a.
constexpr double cross(const tpoint& a, const tpoint& b) { return a.x * b.y - a.y * b.x; }

// An infinite line through a point; left and right are taken looking along its direction.
struct tline {
  double x = 0, y = 0, angle = 0;
  tpoint point() const { return {x, y}; }
};

struct tcircle {
  tpoint centre;
  double radius = 0;
};

// A positive radius runs counter-clockwise from start to end, a negative one clockwise. Where an operation takes a
// circle it takes a tarc and reads only centre and radius.
struct tarc {
  tpoint centre;
  double start_angle = 0, end_angle = 0, radius = 0;
};

struct tsegment {
  tpoint start, end;
  double angle = 0;  // direction from start to end
  tline line() const { return {start.x, start.y, angle}; }
};

struct tpolar {
  double distance = 0, angle = 0;
};

// The empty box; every real box extends it.
struct tbox {
  double xmin = 1e37, ymin = 1e37, xmax = -1e37, ymax = -1e37;
  friend bool operator==(const tbox&, const tbox&) = default;
};

}  // namespace kv
