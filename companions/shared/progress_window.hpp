#pragma once
// A small window that counts while a file is worked on. It is open as long as this object lives.
#include "common/dialogs/ui.hpp"
#include "platform/gui/window.hpp"

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

namespace kv {

class tprogress_window {
 public:
  // The count stands between the UI text and the one after it.
  tprogress_window(tui& ui, twindow& parent, const tpath& file, int text);

  // As often as the caller likes: it shows ten times a second. The program's windows answer the operator meanwhile.
  void count(std::int64_t count);

 private:
  const std::string before_, after_;
  std::chrono::steady_clock::time_point due_;
  tdialog_program dialog_program_;
  twindow_program window_program_;
  std::unique_ptr<twindow> window_;
};

}  // namespace kv
