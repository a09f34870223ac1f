#pragma once
// Reads a step whenever the main window waits for the operator, and does it.
#include "devtools/drive/words.hpp"
#include "platform/gui/remote.hpp"
#include "shell/window/main_window.hpp"

#include <chrono>
#include <deque>
#include <functional>
#include <initializer_list>
#include <optional>

namespace kv {

class tdriver;

struct tdrive_step {
  std::string line;
  std::vector<std::string> words;  // behind its name, with their quotes

  const std::string& word(std::size_t i) const;  // fails when it is missing
  bool has(std::string_view option) const;
};

// A file brings its steps with such a constant.
struct tsteps {
  using thandler = void (*)(tdriver&, const tdrive_step&);
  tsteps(std::initializer_list<std::pair<const std::string, thandler>>);
};

// A line of output; the start folder's path is "." in it.
void print(std::string line);

class tdriver {
 public:
  // `leave` ends the program at once, from whatever depth, with an exit code.
  explicit tdriver(std::function<void(int code)> leave);
  void start(tmain_window&);
  void window_closed();

  tmain_window& main() { return *main_; }
  tpath path_of(std::string_view word) const;
  auto open_dialogs() const { return watch_->open(); }
  std::shared_ptr<topen_dialog> newest_dialog() const;  // fails without one
  void need_free_window() const;                        // fails under a modal dialog

  void do_next(std::string line) { next_.push_back(std::move(line)); }
  // Its steps come before the script's, until it has no more. They are printed, and may fail.
  using timproviser = std::function<std::optional<std::string>()>;
  void improvise(timproviser steps) { improviser_ = std::move(steps); }
  void let_time_pass(std::chrono::milliseconds time) { time_left_ = time; }

 private:
  void take_turn_soon(int quiet_turns = 0);
  bool busy() const;
  void take_turn();
  std::optional<std::string> next_line();
  void finish();
  void opened(topen_dialog&);

  std::function<void(int)> leave_;
  std::unique_ptr<tdialog_watch> watch_;
  tmain_window* main_ = nullptr;
  std::deque<std::string> next_;
  timproviser improviser_;
  std::optional<std::chrono::milliseconds> time_left_;
  int line_number_ = 0;
  bool ended_ = false;
};

}  // namespace kv
