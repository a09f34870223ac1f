#pragma once
// A main window inside the test program, for what no script reaches. It has settings of its own.
#include "common/dialogs/ui.hpp"
#include "drawing/display/graphics_device.hpp"
#include "platform/base/settings.hpp"
#include "platform/dialogs/plain_dialog.hpp"
#include "shell/window/main_window.hpp"
#include "tests/support/gui.hpp"
#include "tests/support/scratch.hpp"

namespace kv {

struct twindow_test : testing::Test {
  twindow_test() { start(); }
  ~twindow_test() override {
    EXPECT_EQ(dialogs.scripts_left(), 0u);
    EXPECT_EQ(dialogs.unanswered(), std::vector<std::string>());
    window.reset();
    erase_settings_key(tsettings_root::user, settings_base);
    set_current_folder(folder_before);
  }

  // Ends the one that runs.
  void start() {
    window.reset();
    window.emplace(test_application(), dialogs, "");
    window->show();
  }
  tmain_window& main() { return *window; }

  const tpath folder_before = current_folder();
  tscratch folder;
  tscripted_runner dialogs;
  std::optional<tmain_window> window;
};

}  // namespace kv
