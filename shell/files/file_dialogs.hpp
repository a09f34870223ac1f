#pragma once
// The main program's questions for a file. They start in the work folder, and answer nothing when cancelled.
#include "platform/gui/file_dialog.hpp"
#include "shell/window/main_window.hpp"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace kv {

using tfile_filters = std::vector<tfile_filter>;

// A drawing, its autosave or its backup, with a picture of the one that is selected.
std::optional<tpath> choose_open_document(tmain_window&, const std::string& title);
// That of the file, unless it is temporary, as a mail's is: else the work folder.
tpath folder_to_save_in(tmain_window&, const tpath& file);
// `filter` counts from 0 and comes back as chosen; `name` is proposed, and may be empty.
std::optional<tpath> choose_save_file(tmain_window&, const std::string& title, const tfile_filters&, int& filter,
                                      const tpath& name, const std::string& extension);

struct tread_options {
  enum class tkind { general, dwg, cnc, none };  // of the dialog behind the options button
  static constexpr int automatic_plane = 4, no_plane = -1;
  static constexpr int model_space = 1, paper_space = 2;

  bool use_as_work_folder = false;
  tkind kind = tkind::general;
  int plane = 0;   // 0 XY, 1 XZ, 2 YZ, plus automatic_plane; no_plane offers none
  int curves = 1;  // 0 not read, 1 only planar ones, 2 all, flattened
  bool simplify = true;
  double deviation = 0.005;                // mm
  int spaces = model_space | paper_space;  // dwg
  bool rapid_moves = false;                // cnc
};

// With a panel for the options, which change as soon as their own dialog is confirmed.
std::optional<tpath> choose_open_with_options(tmain_window&, const std::string& title, const tfile_filters&,
                                              tread_options&);
std::optional<tpath> choose_open_cnc(tmain_window&, const std::string& title, const tfile_filters&, int& filter,
                                     bool& use_as_work_folder, bool& rapid_moves);

}  // namespace kv
