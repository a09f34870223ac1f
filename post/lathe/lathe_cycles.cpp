#include "post/lathe/lathe_cycles.hpp"

#include "common/geometry/foundations.hpp"
#include "common/geometry/scalar.hpp"
#include "post/engine/number_text.hpp"
#include "post/engine/post_error.hpp"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

constexpr double same_length = 0.0005, smallest_taper = 0.0005;

}  // namespace

int bounded_count(double count) {
  constexpr double most = 10'000, noise = 1e-9;
  if (!(std::fabs(count) < most)) refuse(fault::value_out_of_range);
  return static_cast<int>(count + noise);
}

tturned_thread::tturned_thread(const tlathe_cycle& cycle, const tlathe_tool& tool)
    : first(cycle.internal ? cycle.internal_diameter : cycle.external_diameter),
      last(cycle.internal ? cycle.external_diameter : cycle.internal_diameter),
      start(cycle.start),
      end(cycle.end),
      approach(cycle.approach),
      overrun(cycle.overrun),
      pitch(cycle.pitch),
      length(std::fabs(end - start)),
      depth(std::fabs(first - last) / 2),
      signed_depth((double{cycle.external_diameter} - cycle.internal_diameter) / 2),
      pass(tool.pass_depth),
      angle(rad_to_deg(cycle.profile_angle)),
      taper(tangent(cycle.taper_angle)),
      slope((cycle.internal ? -taper : taper) * sign_tol(cycle.external_diameter)),
      direction(sign_tol(end - start)),
      side(cycle.internal ? -1 : 1),
      starts(cycle.starts),
      is_tapered(std::fabs(cycle.taper_angle) > smallest_taper) {}

double tturned_thread::entry(int index) const {
  return start - direction * (approach + index * pitch / std::max(starts, 1));
}

double tturned_thread::way(int index) const {
  return length + approach + index * pitch / std::max(starts, 1) + overrun;
}

// Both are reals of four bytes in the file, whose noise would add or lose a pass.
double tturned_thread::passes() const { return round_to(depth, 4) / round_to(pass, 3); }

int tturned_thread::falling_passes() const { return bounded_count(passes() * passes() - geo_tolerance) + 1; }

double tturned_thread::clearance() const { return std::fabs(way() * taper) + 1; }

double tturned_thread::clear_radius() const { return at_entry(first) / 2 + sign_tol(first - last) * clearance(); }

double tturned_thread::pitch_taper() const { return 2 * slope * pitch; }

tturned_hole::tturned_hole(const tlathe_cycle& cycle, const tlathe_tool& tool)
    : start(cycle.start),
      approach(cycle.approach),
      drilled_end(cycle.end - (cycle.add_point ? tangent((pi - tool.angle) / 2) * tool.width / 2 : 0)),
      peck(cycle.pitch > 0 ? cycle.pitch : std::fabs(entry() - drilled_end)),
      smallest_peck(cycle.pitch > 0 ? cycle.smallest_infeed : peck) {}

bool tturned_hole::pecks_fall() const { return std::fabs(peck - smallest_peck) > same_length; }

double tturned_hole::decrement(double from) const {
  if (!pecks_fall()) return 0;
  double rest = from - drilled_end - peck - smallest_peck;
  int count = rest > 0 ? bounded_count((2 * rest - same_length) / (peck + smallest_peck)) + 1 : 1;
  return (peck - smallest_peck) / std::max(count, 1);
}

std::vector<double> tturned_hole::pecks(double from, double less, double smallest) const {
  std::vector<double> depths;
  for (double step = peck, z = from - step; step > same_length && z - same_length > drilled_end; z -= step) {
    depths.push_back(z);
    bounded_count(static_cast<double>(depths.size()));
    step = std::max(step - less, smallest);
  }
  depths.push_back(drilled_end);
  return depths;
}

}  // namespace kv
