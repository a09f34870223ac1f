#pragma once
// The window that counts lines and elements while a file is read. It is open as long as this object lives.
#include "drawing/view/view.hpp"

#include <chrono>
#include <cstddef>
#include <string_view>

namespace kv {

class timport_progress {
 public:
  // The dialog is "FEED_BACK", or "FEED_BACK2", which counts elements only.
  timport_progress(tgraphic_view& view, std::string_view dialog, std::string_view caption);
  ~timport_progress();
  timport_progress(const timport_progress&) = delete;
  timport_progress& operator=(const timport_progress&) = delete;

  // As often as the reader likes: the window changes at most ten times a second, and at its end.
  void count_lines(int lines);
  void count_elements(std::size_t elements);

 private:
  void show_when_due();
  void show();

  tgraphic_view& view_;
  std::chrono::steady_clock::time_point due_;
  int lines_ = 0;
  std::size_t elements_ = 0;
};

}  // namespace kv
