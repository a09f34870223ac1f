#include "platform/gui/placing.hpp"

#include "platform/gui/qt/windows/window.hpp"

namespace kv {

void place_at_edge(twindow& window, twindow& owner) {
  constexpr int margin = 8;
  QWidget &small = *widget_of(&window), &large = *widget_of(&owner);
  small.adjustSize();
  small.move(large.mapToGlobal(QPoint(large.width() - small.width() - margin, (large.height() - small.height()) / 2)));
}

void place_at_foot(twindow& window, twindow& owner) {
  constexpr int margin = 64;  // for its title and its owner's status bar
  QWidget &small = *widget_of(&window), &large = *widget_of(&owner);
  small.adjustSize();
  small.move(large.mapToGlobal(QPoint((large.width() - small.width()) / 2, large.height() - small.height() - margin)));
}

bool is_minimised(twindow& window) { return widget_of(&window)->isMinimized(); }

}  // namespace kv
