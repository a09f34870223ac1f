#include "platform/gui/placing.hpp"

#include "platform/gui/qt/window.hpp"

namespace kv {

void place_at_edge(twindow& window, twindow& owner) {
  constexpr int margin = 8;
  QWidget &small = *widget_of(&window), &large = *widget_of(&owner);
  small.adjustSize();
  small.move(large.mapToGlobal(QPoint(large.width() - small.width() - margin, (large.height() - small.height()) / 2)));
}

bool is_minimised(twindow& window) { return widget_of(&window)->isMinimized(); }

}  // namespace kv
