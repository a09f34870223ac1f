#include "companions/vectorizer/tracing/point_filter.hpp"

#include "common/geometry/circles_of_three.hpp"
#include "common/geometry/lines.hpp"
#include "common/geometry/scalar.hpp"
#include "companions/vectorizer/tracing/tracer.hpp"

#include <algorithm>
#include <cmath>
#include <span>

namespace kv {
namespace {

using tracing::tpoint_record;
using tfigure = tpoint_list;            // without ends
using trun = std::span<tpoint_record>;  // from one corner to the next, with both

tline line_through(const tpoint& a, const tpoint& b) { return {a.x, a.y, direction_angle(a, b)}; }

double distance_to_chord(const tpoint& point, const tpoint& from, const tpoint& to) {
  return std::abs(signed_distance_to_line(point, line_through(from, to)));
}

bool compact_points(tfigure& figure) {
  return std::erase_if(figure, [](const tpoint_record& point) { return point.kind == pf_deleted; }) > 0;
}

// Answers whether the work has deleted a point.
template <class Work>
bool work_on_runs(tfigure& figure, Work work) {
  for (std::size_t begin = 0, end = 1; end < figure.size(); ++end) {
    if (figure[end].kind != pf_corner && end + 1 < figure.size()) continue;
    work(trun(figure).subspan(begin, end - begin + 1));
    begin = end;
  }
  return compact_points(figure);
}

void mark_corners(tfigure& figure, std::size_t window) {
  for (std::size_t i = 0; i + window <= figure.size(); ++i) {
    tpoint_record& middle = figure[i + window / 2];
    const double turn =
        direction_angle(middle.at, figure[i + window - 1].at) - direction_angle(figure[i].at, middle.at);
    if (std::abs(normalize_angle(turn)) > deg_to_rad(50)) middle.kind = pf_corner;
  }
}

// Pixels round a corner off: it goes half the way to where its two sides meet.
void sharpen_corner(tfigure& figure, std::size_t at) {
  if (at < 3 || at + 3 >= figure.size()) return;
  const tmeeting sides = lines_meeting(line_through(figure[at + 2].at, figure[at + 3].at),
                                       line_through(figure[at - 2].at, figure[at - 3].at));
  for (const tpoint& meeting : sides.points) figure[at].at = middle_of(figure[at].at, meeting);
}

// Of corners in a row the middle one stays.
void merge_corners(tfigure& figure) {
  for (std::size_t first = 0; first < figure.size(); ++first) {
    if (figure[first].kind != pf_corner) continue;
    std::size_t last = first;
    while (last + 1 < figure.size() && figure[last + 1].kind == pf_corner) ++last;
    const std::size_t middle = (first + last) / 2;
    sharpen_corner(figure, middle);
    for (std::size_t i = first; i <= last; ++i)
      if (i != middle) figure[i].kind = i + 2 >= middle && i <= middle + 2 ? pf_deleted : pf_point;
    first = last;
  }
  compact_points(figure);
}

void thin(trun run) {
  if (run.size() < 4) return;
  for (std::size_t i = 1; i + 2 < run.size(); i += 2) run[i].kind = pf_deleted;
  run[run.size() - 2].kind = pf_deleted;
}

void begin_at_corner(tfigure& figure) {
  const auto corner = std::ranges::find(figure, pf_corner, &tpoint_record::kind);
  if (corner == figure.end() || !same_point(figure.front().at, figure.back().at)) return;
  std::rotate(figure.begin() + 1, corner + 1, figure.end());
  figure.back().kind = pf_point;
  figure.front() = figure.back();
}

// The second and fourth go onto the circle, or the line, through the other three.
void smooth_five(trun five) {
  clear_geometry_error();
  circle_through_three_points(five[0].at, five[2].at, five[4].at);
  if (geo_error == 0) {
    const tarc circle = geo_circles[0];
    for (const std::size_t i : {1, 3}) {
      circle_points_toward(five[i].at, circle);
      if (geo_error == 0) five[i].at = geo_points[0];
      clear_geometry_error();
    }
  } else if (!same_point(five[0].at, five[4].at)) {
    const tline chord = line_through(five[0].at, five[4].at);
    for (const std::size_t i : {1, 2, 3}) five[i].at = foot_on_line(five[i].at, chord);
  }
}

void smooth(trun run) {
  for (std::size_t i = 0; i + 5 <= run.size(); ++i) smooth_five(run.subspan(i, 5));
}

// Whether the point behind the i-th adds nothing to the shape, and its neighbours would stay evenly spaced without it.
bool is_spike(trun run, std::size_t i, double detail) {
  constexpr double lowest_detail = 1.5;  // pixels
  const tpoint &from = run[i].at, &to = run[i + 2].at;
  const double half_gap = point_distance(from, to) / 2;
  if (i > 0 && point_distance(run[i - 1].at, from) < half_gap) return false;
  if (i + 3 < run.size() && point_distance(to, run[i + 3].at) < half_gap) return false;
  return half_gap < detail && distance_to_chord(run[i + 1].at, from, to) < lowest_detail;
}

void drop_spikes(trun run, double detail) {
  constexpr std::size_t fewest = 4;
  std::size_t left = run.size();
  for (std::size_t i = 0; i + 2 < run.size() && left > fewest; ++i) {
    if (!is_spike(run, i, detail)) continue;
    run[++i].kind = pf_deleted;
    --left;
  }
}

void straighten(trun run, double detail) {
  const tpoint &from = run.front().at, &to = run.back().at;
  const trun inner = run.subspan(1, run.size() - 2);
  const auto near = [&](const tpoint_record& point) { return distance_to_chord(point.at, from, to) < detail / 2; };
  if (same_point(from, to) || !std::ranges::all_of(inner, near)) return;
  for (tpoint_record& point : inner) point.kind = pf_deleted;
}

tfigure filter_figure(tfigure figure, double detail) {
  mark_corners(figure, corner_window(detail));
  merge_corners(figure);
  work_on_runs(figure, thin);
  begin_at_corner(figure);
  work_on_runs(figure, smooth);
  while (work_on_runs(figure, [detail](trun run) { drop_spikes(run, detail); })) continue;
  work_on_runs(figure, [detail](trun run) { straighten(run, detail); });
  return figure;
}

}  // namespace

int corner_window(double detail) { return std::max(5, 4 * static_cast<int>(std::lround(std::sqrt(detail))) + 1); }

tpoint_list filter_points(const tpoint_list& traced, double detail) {
  tpoint_list filtered;
  for (auto begin = traced.begin(); begin != traced.end();) {
    const auto end = std::ranges::find(begin, traced.end(), pf_end, &tpoint_record::kind);
    append_figure(filtered, filter_figure({begin, end}, detail));
    begin = end == traced.end() ? end : end + 1;
  }
  clear_geometry_error();
  return filtered;
}

}  // namespace kv
