// Layers of equal depth, each down at one end and across to the other.
#include "cam/lathe/frame/stretches.hpp"
#include "cam/lathe/grooving/groove.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {

// One side of the groove, handed out from layer to layer.
class twall {
 public:
  twall(const tgroove& groove, tgroove_side side, double above) {
    const tmoves& flank = groove.flank(side);
    const tpoint outer = flank.empty() ? groove.bottom(side) : start_of(flank);
    if (above > outer.y + geo_tolerance) wall_.push_back(line_move({outer.x, above}, outer));
    wall_.insert(wall_.end(), flank.begin(), flank.end());
    if (wall_.empty()) wall_.push_back(line_move(outer, outer));
    reached_.point = start_of(wall_);
  }

  const tpoint& reached() const { return reached_.point; }
  tmoves down_to(double y, bool is_bottom) {
    const tplace_on_path from = reached_;
    std::size_t i = from.element;
    while (i + 1 < wall_.size() && (is_bottom || element_end_point(wall_[i]).y > y + geo_tolerance)) ++i;
    reached_ = {i, is_bottom ? end_of(wall_) : point_at_level(wall_[i], y)};
    return stretch_of(wall_, from, reached_);
  }

 private:
  tmoves wall_;
  tplace_on_path reached_;
};

// Stops short of the far wall, and comes down along it.
void cut_layer_and_lift(tblade& blade, const tgroove& groove, const tmoves& far_wall, tgroove_side near, double above) {
  const tpoint from = blade.place();
  const double room = end_of(far_wall).x - from.x, way = room < 0 ? -1 : 1;
  const double length = std::max(std::abs(room) - blade.flat, 0.0);
  blade.move({from.x + way * length, from.y}, near, lathe_feed::second);
  // The blade's relief leaves a lip, from which it leans away. Where it can't, it cuts it on the way up.
  const double lip = std::max(tangent(blade.p.side_angle) * (above - from.y), 0.0);
  const bool can_lean = lip <= length,
             came_sideways = !groove.flank(near).empty() && sign_tol(from.x - groove.extreme(near)) != 0;
  if (!can_lean && (length > 0 || came_sideways)) blade.move({blade.place().x, above}, near, lathe_feed::first);
  const double lean = can_lean ? lip : 0;
  blade.approach(groove, start_of(far_wall), above, other_side(near), -way * lean);
}

void cut_layer_on_exit(tblade& blade, const tmoves& far_wall, tgroove_side near) {
  blade.move(end_of(far_wall), other_side(near), lathe_feed::second);
  blade.follow(reversed_moves(far_wall), other_side(near), lathe_feed::first);
}

}  // namespace

void groove_lateral(tblade& blade, const tgroove& groove) {
  const double surface = blade.safety - blade.p.clearance, bottom = groove.bottom_low.y;
  const int layers = pass_count(std::trunc((surface - bottom - 0.0005) / blade.p.pass_depth) + 1);
  tgroove_side near = blade.reference;
  twall near_wall(groove, near, blade.safety), far_wall(groove, other_side(near), blade.safety);
  double above = blade.safety;
  blade.move(near_wall.reached(), near, rapid_feed);
  for (int layer = 1; layer <= layers; ++layer) {
    const double y = surface - (surface - bottom) * layer / layers;
    blade.follow(near_wall.down_to(y, layer == layers), near, lathe_feed::first);
    const tmoves far = far_wall.down_to(y, layer == layers);
    if (far.empty()) blade.move(far_wall.reached(), other_side(near), lathe_feed::second);
    else if (blade.p.cut_on_exit) cut_layer_on_exit(blade, far, near);
    else cut_layer_and_lift(blade, groove, far, near, above);
    blade.follow(far, other_side(near), lathe_feed::first);
    above = y + blade.radius + 0.1 * blade.p.pass_depth;
    near = other_side(near);
    std::swap(near_wall, far_wall);
  }
}

}  // namespace kv
