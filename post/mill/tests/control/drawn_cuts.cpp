#include "post/mill/tests/control/drawn_cuts.hpp"

#include "common/geometry/elements.hpp"
#include "common/records/milling.hpp"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace kv {
namespace {

taxes at(const tpoint& point, double z) { return {point.x, point.y, z}; }

class toperation_reader {
 public:
  std::vector<tcut> cuts;

  void take(const telement& record) {
    if (record.kind() == tralt) levels_ = tmilling_levels::from(record);
    if (record.kind() == trfre) tool_ = tmilling_tool::from(record);
    if (record.kind() == trnulo) return end_operation();
    if (is_milling_move(record) || record.kind() == trram || record.kind() == trr3d) moves_.push_back(record);
  }

 private:
  void end_operation() {
    if (tool_.own_heights) {
      add_pass(0);
    } else {
      const double step = tool_.pass_depth;
      const long passes = std::max(1L, std::lround((levels_.top - levels_.bottom) / step));
      for (long pass = 1; pass <= passes; ++pass) add_pass(levels_.top - static_cast<double>(pass) * step);
    }
    moves_.clear();
  }

  void add_pass(double level) {
    // Heights of ramps are those of the first pass.
    const double lower = tool_.own_heights ? 0 : level - (levels_.top - tool_.pass_depth);
    z_ = level;
    for (const telement& move : moves_) {
      if (is_rapid(move)) {
        z_ = level;
        continue;
      }
      if (move.kind() == trram) {
        const tramp ramp = tramp::from(move);
        z_ = ramp.start.z + lower;
        add({ramp.start.x, ramp.start.y}, {ramp.end.x, ramp.end.y}, ramp.end.z + lower);
        cuts.back().ramp = true;
        cuts.back().feed = element_feed(move);
      } else if (move.kind() == trr3d) {
        const tspace_line line = tspace_line::from(move);
        add({line.start.x, line.start.y}, {line.end.x, line.end.y}, line.end.z + lower);
      } else {
        add_move(move);
      }
    }
  }
  void add_move(const telement& move) {
    double z = move.kind() == seg3 || move.kind() == espi ? element_z_at(move, true) : z_;
    add(element_start_point(move), element_end_point(move), z);
    tcut& cut = cuts.back();
    cut.feed = element_feed(move);
    if (traits_of_arc(move)) {
      cut.centre = move.arc().centre;
      cut.sweep = arc_sweep(move.arc());
      if (move.kind() == espi) cut.sweep += std::copysign(2 * pi * thelix::from(move).turns, move.arc().radius);
    }
    const tipo_compen side = element_compensation(move);
    if (side != cp_esq && side != cp_dir) return;
    set_side(cut, side == cp_esq ? 1 : -1);
    if (cuts.size() > 1 && cuts[cuts.size() - 2].side == 0) set_side(cuts[cuts.size() - 2], cut.side);
  }
  static bool traits_of_arc(const telement& move) {
    return move.kind() == accir || move.kind() == ac3d || move.kind() == espi;
  }
  void set_side(tcut& cut, int side) {
    cut.side = side;
    cut.radius = tool_.comp_value;
  }
  void add(const tpoint& from, const tpoint& to, double z) {
    cuts.push_back({.start = at(from, z_), .end = at(to, z)});
    z_ = z;
  }

  tmilling_levels levels_;
  tmilling_tool tool_;
  std::vector<telement> moves_;
  double z_ = 0;
};

bool is_same(double a, double b, double tolerance = 0.0021) { return std::fabs(a - b) < tolerance; }

bool is_same_place(const taxes& a, const taxes& b, double rounding) {
  return is_same(a[0], b[0], rounding) && is_same(a[1], b[1], rounding) && is_same(a[2], b[2]);
}

// Whole turns don't count: some controls take them from a word of their own.
bool is_same_turn(const tcut& a, const tcut& b) {
  constexpr double near_centre = 0.25;  // near a half circle, a radius with rounded ends leads to another centre
  if ((a.sweep > 0) != (b.sweep > 0) || (a.sweep < 0) != (b.sweep < 0)) return false;
  return a.sweep == 0 || (is_same(std::remainder(a.sweep - b.sweep, 2 * pi), 0, 0.025) &&
                          is_same(a.centre.x, b.centre.x, near_centre) && is_same(a.centre.y, b.centre.y, near_centre));
}

// The turns of a helix, and what is left of it, become one.
void join_turns(std::vector<tcut>& cuts) {
  std::size_t last = 0;
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    tcut& before = cuts[last];
    const bool goes_on = before.sweep * cuts[i].sweep > 0 && !is_same(before.start[2], before.end[2]) &&
                         is_same(before.centre.x, cuts[i].centre.x) && is_same(before.centre.y, cuts[i].centre.y);
    if (!goes_on) {
      cuts[++last] = cuts[i];
      continue;
    }
    before.end = cuts[i].end;
    before.sweep += cuts[i].sweep;
  }
  if (!cuts.empty()) cuts.resize(last + 1);
}

// The chords of a drawn arc become that arc again, if they stay on it.
void join_chords(std::vector<tcut>& cuts, const std::vector<tcut>& drawn, double rounding) {
  const double tolerance = 0.015 + rounding;
  std::vector<tcut> joined;
  std::size_t next = 0;
  for (const tcut& arc : drawn) {
    if (next == cuts.size()) break;
    tcut cut = cuts[next++];
    const double radius = std::hypot(arc.start[0] - arc.centre.x, arc.start[1] - arc.centre.y);
    const auto is_on_arc = [&](const taxes& place) {
      return is_same(std::hypot(place[0] - arc.centre.x, place[1] - arc.centre.y), radius, tolerance);
    };
    for (bool chord = arc.sweep != 0 && cut.sweep == 0 && is_on_arc(cut.end); chord;) {
      cut.end = cuts[next - 1].end;
      chord = next < cuts.size() && !is_same_place(cut.end, arc.end, rounding) && is_on_arc(cuts[next].end);
      if (chord) ++next;
      else cut.sweep = arc.sweep, cut.centre = arc.centre;
    }
    joined.push_back(cut);
  }
  joined.insert(joined.end(), cuts.begin() + static_cast<std::ptrdiff_t>(next), cuts.end());
  cuts = std::move(joined);
}

std::string shown(const tcut& cut) {
  std::ostringstream out;
  out << cut.start[0] << "," << cut.start[1] << "," << cut.start[2] << " to " << cut.end[0] << "," << cut.end[1] << ","
      << cut.end[2];
  if (cut.sweep != 0) out << " round " << cut.centre.x << "," << cut.centre.y << " by " << rad_to_deg(cut.sweep);
  if (cut.side != 0) out << (cut.side > 0 ? " left " : " right ") << cut.radius;
  return out.str() + (cut.text.empty() ? "" : "  (" + cut.text + ")");
}

}  // namespace

std::vector<tcut> drawn_cuts(const std::vector<telement>& job) {
  toperation_reader reader;
  for (const telement& record : job) reader.take(record);
  std::erase_if(reader.cuts, [](const tcut& cut) {
    return cut.sweep == 0 && is_same(cut.start[0], cut.end[0]) && is_same(cut.start[1], cut.end[1]);
  });
  return std::move(reader.cuts);
}

std::vector<tpoint> drawn_holes(const std::vector<telement>& job) {
  std::vector<tpoint> holes;
  for (const telement& record : job)
    if (record.kind() == trcir) holes.push_back(thole::from(record).centre);
  return holes;
}

std::map<int, double> drawn_registers(const std::vector<telement>& job) {
  std::map<int, double> registers;
  for (const telement& record : job) {
    if (record.kind() != trfre) continue;
    const tmilling_tool tool = tmilling_tool::from(record);
    if (tool.compensation != cp_sem) registers[tool.comp_register] = tool.comp_value;
  }
  return registers;
}

std::string difference(const tmilled& milled, const std::vector<telement>& job) {
  for (auto stop = milled.stops.begin(); const tpoint& hole : drawn_holes(job)) {
    stop = std::find_if(stop, milled.stops.end(), [&](const tpoint& place) {
      return is_same(place.x, hole.x, milled.rounding) && is_same(place.y, hole.y, milled.rounding);
    });
    if (stop == milled.stops.end())
      return "never above the hole at " + std::to_string(hole.x) + "," + std::to_string(hole.y);
  }
  std::vector<tcut> cut = milled.cuts, drawn = drawn_cuts(job);
  join_turns(cut), join_turns(drawn);
  join_chords(cut, drawn, milled.rounding);
  for (std::size_t i = 0; i < std::max(cut.size(), drawn.size()); ++i) {
    const std::string number = "cut " + std::to_string(i + 1);
    if (i >= cut.size()) return number + " is missing: " + shown(drawn[i]);
    if (i >= drawn.size()) return number + " is too much: " + shown(cut[i]);
    const tcut &a = cut[i], &b = drawn[i];
    const bool same_radius = a.radius == tcut::unknown || a.side == 0 || is_same(a.radius, b.radius);
    const bool same_start = is_same_place(a.start, b.start, milled.rounding) ||
                            (b.ramp && is_same_place(a.start, {b.start[0], b.start[1], b.end[2]}, milled.rounding));
    if (a.feed != tcut::unknown && b.feed != tcut::unknown && !is_same(a.feed, b.feed, 0.6))
      return number + ": " + shown(a) + " has not the feed " + std::to_string(b.feed);
    if (!same_start || !is_same_place(a.end, b.end, milled.rounding) || !is_same_turn(a, b) || a.side != b.side ||
        !same_radius)
      return number + ": " + shown(a) + "\n  but drawn: " + shown(b);
  }
  return {};
}

}  // namespace kv
