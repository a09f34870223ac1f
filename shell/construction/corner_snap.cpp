// The first corner of a window to select in or to zoom to, and the start of a pan, follow the snap mode too.
#include "shell/construction/construction.hpp"
#include "shell/construction/picking.hpp"
#include "shell/window/corners.hpp"

namespace kv {
namespace {

std::optional<tpoint> snapped_point(tmain_window& main, tscreen_point click) {
  if (construction_engine(main).snap == snap_none) return std::nullopt;
  const auto pick = snapping_pick(main, click);
  return pick ? std::optional(pick->element.point()) : std::nullopt;
}

const tclick_snap snaps_corners(snapped_point);

}  // namespace
}  // namespace kv
