#include "cam/lathe/roughing/levels.hpp"

#include "cam/faults.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {

constexpr std::size_t most_crossings = 2000;
constexpr int most_on_a_level = 40;

tmoves boundary_from_top(const troughing_region& region) {
  tmoves loop = in_quadrants(region.part);
  for (telement& element : loop) set_element_flags(element, 0);
  for (telement element : region.stock) {
    set_element_flags(element, flag_joint);
    loop.push_back(element);
  }
  const double top = moves_bounds(loop).ymax - geo_tolerance;
  require(moves_bounds(region.stock).ymax >= top, fault::contours_do_not_match);
  // The stock comes last and runs against the cuts: from its last point on top the boundary goes down.
  auto leaves_top = [&](const telement& element) { return element_start_point(element).y >= top; };
  const auto last = std::find_if(loop.rbegin(), loop.rend(), leaves_top);
  if (element_end_point(loop.back()).y < top && last != loop.rend())
    std::rotate(loop.begin(), last.base() - 1, loop.end());
  return loop;
}

// The whole region as one cut: from where the boundary leaves its top to where it is back there.
tlevel_cut top_of(const tmoves& boundary, double top) {
  std::size_t first = 0, last = boundary.size() - 1;
  while (first < last && element_bounds(boundary[first]).ymin >= top - geo_tolerance) ++first;
  while (last > first && element_bounds(boundary[last]).ymin >= top - geo_tolerance) --last;
  return {{first, element_start_point(boundary[first])}, {last, element_end_point(boundary[last])}};
}

// Going down through a level opens a cut, and coming up closes it.
void add_cuts(tlevel_plan& plan, double top, int passes) {
  std::vector<std::size_t> open{0};
  auto level = [&](std::size_t n) { return top - static_cast<double>(n) * plan.depth; };
  for (std::size_t i = 0; i < plan.boundary.size(); ++i) {
    const telement& element = plan.boundary[i];
    const double reached = element_end_point(element).y - geo_tolerance;
    while (std::ssize(open) < passes && reached <= level(open.size())) {
      require(2 * plan.cuts.size() < most_crossings, fault::no_memory);
      plan.cuts[open.back()].below.push_back(plan.cuts.size());
      plan.cuts.push_back(
          {.from = {i, point_at_level(element, level(open.size()))}, .level = static_cast<int>(open.size())});
      open.push_back(plan.cuts.size() - 1);
    }
    while (open.size() > 1 && reached > level(open.size() - 1)) {
      tlevel_cut& cut = plan.cuts[open.back()];
      cut.to = {i, point_at_level(element, level(open.size() - 1))};
      open.pop_back();
      if (!cut.below.empty() || !same_point(cut.from.point, cut.to.point)) continue;
      plan.cuts.pop_back();  // only touched
      plan.cuts[open.back()].below.pop_back();
    }
  }
  require(open.size() == 1, fault::contours_do_not_match);
}

// Where the contours cross each other, cuts run backwards or overlap.
void check_cuts(const tlevel_plan& plan, double way) {
  std::vector<int> crossings(plan.cuts.size());
  std::vector<double> reached(plan.cuts.size(), -1e37);
  for (const tlevel_cut& cut : std::span(plan.cuts).subspan(1)) {
    require((crossings[cut.level] += 2) <= most_on_a_level, fault::no_memory);
    const double from = way * cut.from.point.x, to = way * cut.to.point.x;
    require(from >= reached[cut.level] - geo_tolerance && to >= from - geo_tolerance, fault::contours_do_not_match);
    reached[cut.level] = to;
  }
}

}  // namespace

tlevel_plan find_level_crossings(const troughing_region& region, double depth) {
  tlevel_plan plan{boundary_from_top(region)};
  const tbox box = moves_bounds(plan.boundary);
  const int passes = pass_count(std::ceil((box.ymax - box.ymin) / depth - 0.1));
  plan.depth = (box.ymax - box.ymin) / passes;
  plan.cuts.push_back(top_of(plan.boundary, box.ymax));
  add_cuts(plan, box.ymax, passes);
  require(plan.cuts.size() > 1, fault::nothing_to_rough);
  check_cuts(plan, region.way);
  return plan;
}

}  // namespace kv
