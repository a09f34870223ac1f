// Passes beside the whole profile, from the surface inwards, to and fro.
#include "cam/faults.hpp"
#include "cam/lathe/frame/profiles.hpp"
#include "cam/lathe/frame/stretches.hpp"
#include "cam/lathe/grooving/groove.hpp"

#include <algorithm>
#include <optional>

namespace kv {

namespace {

tmoves whole_way(const tgroove& groove) {
  tmoves way = groove.way_down(tgroove_side::high, groove.bottom_low);
  const tmoves out = reversed_moves(groove.low_flank);
  way.insert(way.end(), out.begin(), out.end());
  return way;
}

// Without the ends that lie above the level.
tmoves trim_pass_at_level(const tmoves& pass, double y) {
  auto dips = [&](const telement& element) { return element_bounds(element).ymin < y - geo_tolerance; };
  const auto first = std::ranges::find_if(pass, dips);
  if (first == pass.end()) return {};
  const auto last = std::find_if(pass.rbegin(), pass.rend(), dips).base() - 1;
  const tpoint start = element_start_point(*first), end = element_end_point(*last);
  return stretch_of(pass, {std::size_t(first - pass.begin()), start.y > y ? point_at_level(*first, y) : start},
                    {std::size_t(last - pass.begin()), end.y > y ? point_at_level(*last, y) : end});
}

bool lies_in(const tmoves& pass, const tgroove& groove) {
  auto is_free = [&](const tpoint& point) { return groove.floor_between(point.x, point.x) <= point.y + 0.001; };
  return std::ranges::all_of(pass, [&](const telement& element) {
    return !runs_back(element) && is_free(element_start_point(element)) && is_free(element_midpoint(element)) &&
           is_free(element_end_point(element));
  });
}

// Empty when the groove has no room for it.
tmoves pass_beside(const tblade& blade, const tmoves& profile, const tgroove& groove, double distance) {
  if (is_too_narrow(profile, distance, blade.flat)) return {};
  try {
    const tmoves beside = profile_beside(profile, distance, false);
    const tbox box = moves_bounds(beside);
    if (box.ymax - box.ymin <= blade.p.pass_depth / 4) return {};
    const tmoves pass = trim_pass_at_level(whole_way(analyse_groove_profile(beside, blade.flat)), blade.safety);
    return lies_in(pass, groove) ? pass : tmoves{};
  } catch (const tlathe_error& error) {
    if (error.number != fault::nothing_left_to_machine) throw;
    return {};
  }
}

// From the profile outwards.
std::vector<tmoves> build_pendulum_passes(const tblade& blade, const tmoves& profile, const tgroove& groove) {
  const int most = pass_count((blade.safety - groove.bottom_low.y) / blade.p.pass_depth);
  std::vector<tmoves> passes{whole_way(groove)};
  double moves = 0;
  for (int i = 1; i <= most; ++i) {
    tmoves pass = pass_beside(blade, profile, groove, i * double{blade.p.pass_depth});
    if (pass.empty()) break;
    pass_count(moves += double(pass.size()));
    passes.push_back(std::move(pass));
  }
  return passes;
}

}  // namespace

void groove_pendulum(tblade& blade, const tmoves& profile, const tgroove& groove, const tgroove* finish) {
  std::vector<tmoves> passes = build_pendulum_passes(blade, profile, groove);
  if (finish) passes.insert(passes.begin(), whole_way(*finish));
  const double clearance = blade.p.clearance, surface = blade.safety - clearance;
  auto over = [&](const tpoint& end) {
    return tpoint{end.x, end.y + clearance > surface ? end.y + clearance : blade.safety};
  };
  blade.path.style.flags = flag_selected;
  for (std::size_t i = passes.size(); i-- > 0;) {
    const tmoves pass = i % 2 == 0 ? passes[i] : reversed_moves(passes[i]);
    if (pass.empty()) continue;
    if (!blade.path.position()) blade.move(over(start_of(pass)), blade.reference, rapid_feed);
    else blade.travel(groove, start_of(pass).x, blade.safety + clearance, blade.reference);
    blade.follow(pass, blade.reference, lathe_feed::first);
  }
  blade.move(over(blade.place()), blade.reference, rapid_feed);
}

}  // namespace kv
