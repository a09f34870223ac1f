#include "common/dialogs/help.hpp"

#include <utility>

namespace kv {

namespace {

std::function<void(int)>& help_viewer() {
  static std::function<void(int)> viewer;
  return viewer;
}

}  // namespace

void show_help(int context) {
  if (help_viewer()) help_viewer()(context);
}

void set_help_viewer(std::function<void(int)> viewer) { help_viewer() = std::move(viewer); }

}  // namespace kv
