#pragma once
// A program's help. While one stands in its main(), show_help() opens the pages, in the language of that moment:
//
//   const thelp_viewer help(ui, make_help_window);
#include "common/dialogs/ui.hpp"
#include "platform/gui/help_window.hpp"

#include <functional>
#include <memory>

namespace kv {

class thelp_viewer {
 public:
  // The window is made when it is first needed.
  thelp_viewer(const tui& ui, std::function<std::unique_ptr<thelp_window>()> make_window);
  ~thelp_viewer();
  thelp_viewer(const thelp_viewer&) = delete;
  thelp_viewer& operator=(const thelp_viewer&) = delete;
};

}  // namespace kv
