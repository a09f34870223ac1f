#pragma once
// Spindle speeds, cutting speeds and feeds from each other. Feeds and lengths come and go in one unit of length; a
// formula that would divide by 0 answers 0.
#include "common/geometry/scalar.hpp"

namespace kv {

// Millimetres in the unit of the diameter, metres in that of the cutting speed.
struct tspeed_units {
  double mm_per_unit = 1, m_per_speed_unit = 1;
};

constexpr double cutting_speed(double diameter, double rpm, const tspeed_units& units = {}) {
  return rpm > 0 ? diameter * units.mm_per_unit * pi * rpm / 1000 / units.m_per_speed_unit : 0;
}
constexpr double spindle_speed_for(double diameter, double speed, const tspeed_units& units = {}) {
  return speed > 0 && diameter > 0 ? speed * units.m_per_speed_unit * 1000 / (diameter * units.mm_per_unit) / pi : 0;
}

constexpr double feed_per_revolution(double feed, double rpm) { return rpm > 0 ? feed / rpm : 0; }
constexpr double feed_from_revolution(double per_revolution, double rpm) { return rpm * per_revolution; }

constexpr double feed_per_tooth(double feed, double rpm, int teeth) {
  return teeth > 0 ? feed_per_revolution(feed, rpm) / teeth : 0;
}
constexpr double feed_from_tooth(double per_tooth, double rpm, int teeth) { return rpm * per_tooth * teeth; }

}  // namespace kv
