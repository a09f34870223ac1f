#pragma once
// What the whole geometry library shares: tolerances, the result buffers, the last error, angles and distances.
#include "common/geometry/scalar.hpp"
#include "common/records/plane_figures.hpp"
#include "common/records/telement.hpp"

#include <array>
#include <cassert>
#include <cmath>
#include <cstddef>
#include <initializer_list>

namespace kv {

inline constexpr double geo_tolerance = 1e-5;       // lengths, values, parallelism by sine
inline constexpr double vertical_tolerance = 1e-9;  // a cosine below it is a vertical direction

// Results of a construction, in the order that its description promises. What lies behind the count is left over
// from earlier calls.
template <class T, std::size_t capacity>
class tgeo_results {
 public:
  tgeo_results() = default;
  tgeo_results(std::initializer_list<T> items) {
    for (const T& item : items) append(item);
  }
  int count() const { return count_; }
  bool empty() const { return count_ == 0; }
  const T& operator[](int i) const {
    return assert(i >= 0 && i < static_cast<int>(capacity)), items_[static_cast<std::size_t>(i)];
  }
  T& operator[](int i) { return assert(i >= 0 && i < static_cast<int>(capacity)), items_[static_cast<std::size_t>(i)]; }
  const T* begin() const { return items_.data(); }
  const T* end() const { return items_.data() + count_; }
  void set_count(int count) { assert(count >= 0 && count <= static_cast<int>(capacity)), count_ = count; }
  // Forgets the results; the entries stay.
  void restart() { count_ = 0; }
  // Count 0 and every entry as new.
  void clear() { *this = {}; }
  void append(const T& item) {
    if (count_ < static_cast<int>(capacity)) items_[static_cast<std::size_t>(count_++)] = item;
  }

 private:
  int count_ = 0;
  std::array<T, capacity> items_{};
};

// The results of the last constructions and the message number of the last failure (0 = none). A caller copies what
// it needs before the next call.
struct tgeo_state {
  tgeo_results<tpoint, 2> points;
  tgeo_results<tline, 4> lines;
  tgeo_results<tarc, 8> circles;
  tgeo_results<telement, 24> construction;
  int error = 0;
};
extern tgeo_state geo_state;
inline auto& geo_points = geo_state.points;
inline auto& geo_lines = geo_state.lines;
inline auto& geo_circles = geo_state.circles;
inline auto& geo_construction = geo_state.construction;
inline int& geo_error = geo_state.error;

inline void clear_geometry_error() { geo_error = 0; }

// Why a construction gives nothing: the message numbers that geo_error takes.
namespace geo_fault {
enum : int {
  points_coincide = 280,  // closer than 1e-5: no direction between them, no circle through them
  lines_are_parallel = 281,
  line_misses_circle = 282,
  lines_coincide = 283,
  circles_are_concentric = 284,  // or one lies inside the other, for their tangents
  point_inside_circle = 285,
  point_too_far_from_line = 286,
  no_circle_touches_both_circles = 287,
  no_circle_through_point_touches_circle = 288,
  no_circle_touches_line_and_circle = 289,
  no_solution = 290,
  circles_do_not_meet = 291,
  lines_are_not_parallel = 292,
  meeting_off_segment = 293,
  projection_off_element = 294,  // or there is none, from the centre of a circle
  no_circle_through_points = 297,
  arcs_are_not_concentric = 298,
  impossible_construction = 310
};
}

// What two figures have in common: up to two points in the order told, or none and why.
struct tmeeting {
  tgeo_results<tpoint, 2> points;
  int error = 0;
};

// -1, 0 or 1; 0 up to 1e-5 from zero.
constexpr int sign_tol(double x) { return x > geo_tolerance ? 1 : x < -geo_tolerance ? -1 : 0; }
// The angle within [-pi, pi); not a number for an infinite one.
inline double normalize_angle(double angle) {
  constexpr double turn = 2 * pi, many_turns = 100 * turn;
  if (std::abs(angle) > many_turns) angle = std::remainder(angle, turn);
  while (angle < -pi) angle += turn;
  while (angle >= pi) angle -= turn;
  return angle;
}
// Direction from a to b, -pi straight to the left; 0 with error 280 for points closer than 1e-5.
double direction_angle(const tpoint& a, const tpoint& b);
double vector_angle(double x, double y);
// Signed sweep, positive counter-clockwise; 0 when start and end are equal.
inline double arc_sweep(const tarc& arc) {
  const bool backwards = arc.radius < 0;
  double start = backwards ? arc.end_angle : arc.start_angle;
  const double end = backwards ? arc.start_angle : arc.end_angle;
  if (end + geo_tolerance < start) start -= 2 * pi;
  return (end - start) * sign_tol(arc.radius);
}
// Signed angle from direction a to direction b, within [-pi, pi]; not negative for opposite directions.
double angle_between(double a, double b);
// Less by more than rounding: of two ends equally near, it is always the second that counts as the nearest.
constexpr bool is_shorter(double a, double b) { return a < b - 1e-9; }
inline double point_distance(const tpoint& a, const tpoint& b) { return std::sqrt(dot(a - b, a - b)); }
// Positive right of the line, negative left of it.
double signed_distance_to_line(const tpoint& point, const tline& line);
// Negative inside a circle of positive radius.
double distance_to_circle(const tpoint& point, const tarc& circle);
// Length of the way from one point to the other along a direction.
double distance_along_direction(const tpoint& p, const tpoint& q, double angle);
// Error 292 with 0 for lines that are not parallel.
double parallel_lines_distance(const tline& a, const tline& b);
double line_circle_distance(const tline& line, const tarc& circle);
// Gap between two circles, beside each other or nested.
double circles_distance(const tarc& a, const tarc& b);
// Rise of a helix element from its start to its end.
double helix_advance(const telement& helix);

// These answer in geo_points.
void set_point_result(const tpoint& point);
void midpoint(const tpoint& a, const tpoint& b);
void polar_point(const tpoint& point, double distance, double angle);

// The same as values, without touching the results or the error.
constexpr tpoint middle_of(const tpoint& a, const tpoint& b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2}; }
// Its two values are read one by one: to read them at once would wait for the writes of sincos.
inline tpoint unit_vector(double angle) {
  double sine, cosine;
  sincos(angle, &sine, &cosine);
  return {cosine, sine};
}
inline tpoint point_at(const tpoint& from, double distance, double angle) {
  return from + distance * unit_vector(angle);
}
constexpr bool same_point(const tpoint& a, const tpoint& b) {
  return dot(a - b, a - b) < geo_tolerance * geo_tolerance;
}
// 0 for the same point.
double direction_from(const tpoint& a, const tpoint& b);
tsegment segment_between(const tpoint& a, const tpoint& b);

// How the construction engine turns typed values into an angle or a length.
inline double angle_from_value(double v) { return v; }
inline double angle_from_product(double v, double w) { return normalize_angle(v * w); }
inline double length_from_value(double v) { return v; }
inline double length_from_product(double v, double w) { return v * w; }

}  // namespace kv
