#include "cam/milling/pockets/pass_lines.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

namespace kv {

namespace {

// A stretch of a loop that runs only to the right or only to the left. Zone 2 k is line k, the odd ones lie between.
struct tside_run {
  std::size_t piece = 0;
  double from = 0, to = 0;
  long from_zone = 0, to_zone = 0;
};

long zone_of(double x, const tpass_lines& lines) {
  const double steps = std::clamp((x - lines.x0) / lines.step, lines.first - 0.5, lines.last + 0.5);
  const int nearest = std::clamp(static_cast<int>(std::lround(steps)), lines.first, lines.last);
  return 2L * nearest + sign_tol(x - lines.x(nearest));
}

// Those that leave their zone.
std::vector<tside_run> side_runs(const tloop& loop, const tpass_lines& lines) {
  std::vector<tside_run> runs;
  const long first_zone = zone_of(loop.point(0).x, lines);
  long zone = first_zone;
  for (std::size_t i = 0; i < loop.pieces().size(); ++i) {
    const tpiece& piece = loop.pieces()[i];
    double from = loop.start_of(i);
    const auto run_to = [&](double to, long to_zone) {
      if (to_zone != zone) runs.push_back({i, from, to, zone, to_zone});
      from = to;
      zone = to_zone;
    };
    const double end = loop.start_of(i + 1), radius = std::abs(piece.arc.radius);
    if (piece.is_arc) {
      const double turned = piece.arc.radius > 0 ? piece.arc.start_angle : -piece.arc.start_angle;
      for (double to = from + (pi - (turned - pi * std::floor(turned / pi))) * radius; to < end; to += pi * radius)
        run_to(to, zone_of(loop.point(to).x, lines));
    }
    run_to(end, i + 1 == loop.pieces().size() ? first_zone : zone_of(piece.end.x, lines));
  }
  return runs;
}

tpoint crossing(const tloop& loop, const tside_run& run, double x) {
  const tpiece& piece = loop.pieces()[run.piece];
  if (!piece.is_arc) {
    const double part = (x - piece.start.x) / (piece.end.x - piece.start.x);
    return {x, std::lerp(piece.start.y, piece.end.y, part > 0 ? std::min(part, 1.0) : 0)};
  }
  const tarc& arc = piece.arc;
  const double height = std::sqrt(std::max(arc.radius * arc.radius - (x - arc.centre.x) * (x - arc.centre.x), 0.0));
  const bool upper_half = (run.to_zone < run.from_zone) == (arc.radius > 0);
  return {x, arc.centre.y + (upper_half ? height : -height)};
}

bool append_crossings(std::vector<tpass_end>& ends, const tloop& loop, std::size_t number, const tpass_lines& lines) {
  const std::vector<tside_run> runs = side_runs(loop, lines);
  const auto way_of = [](const tside_run& run) { return run.to_zone > run.from_zone ? 1 : -1; };
  const std::size_t first = ends.size();
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const tside_run& run = runs[i];
    if (!moves_fit(double(ends.size()) + double(std::abs(run.to_zone - run.from_zone)) / 2)) return false;
    const int way = way_of(run);
    for (long zone = run.from_zone + way; zone != run.to_zone; zone += way) {
      if (zone % 2 != 0) continue;
      const int line = static_cast<int>(zone / 2);
      const tpoint point = crossing(loop, run, lines.x(line));
      ends.push_back({number, std::clamp(loop.place_of(run.piece, point), run.from, run.to), line, point});
    }
    if (run.to_zone % 2 == 0 && way_of(runs[(i + 1) % runs.size()]) == way)
      ends.push_back({number, run.to, static_cast<int>(run.to_zone / 2), loop.point(run.to)});
  }
  for (std::size_t i = first; i < ends.size(); ++i) {
    ends[i].preceding = i == first ? ends.size() - 1 : i - 1;
    ends[i].following = i + 1 == ends.size() ? first : i + 1;
  }
  return true;
}

}  // namespace

std::optional<std::vector<tpass_end>> pass_ends(const std::vector<tloop>& loops, const tpass_lines& lines) {
  std::vector<tpass_end> ends;
  for (std::size_t i = 0; i < loops.size(); ++i)
    if (!append_crossings(ends, loops[i], i, lines)) return {};
  // A closed loop crosses every line an even number of times.
  std::vector<std::size_t> upwards(ends.size());
  std::iota(upwards.begin(), upwards.end(), 0);
  std::ranges::stable_sort(upwards, {}, [&](std::size_t i) { return std::tuple(ends[i].line, ends[i].point.y); });
  for (std::size_t i = 0; i < upwards.size(); ++i) ends[upwards[i]].partner = upwards[i ^ 1];
  return ends;
}

}  // namespace kv
