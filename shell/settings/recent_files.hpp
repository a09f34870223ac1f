#pragma once
// The drawings that were opened last, as the File menu shows them.
#include "platform/files/path.hpp"
#include "shell/window/main_window.hpp"

#include <array>

namespace kv {

inline constexpr int most_recent_files = 9;

// main.state<trecent_files>(): the newest first, empty ones behind. Only as many count as the environment block says.
struct trecent_files {
  std::array<tpath, most_recent_files> paths;
};

// Without those that are gone.
void load_recent_files(tmain_window&);
void save_recent_files(tmain_window&);
void add_recent_file(tmain_window&, const tpath&);
void rebuild_recent_menu(tmain_window&);

}  // namespace kv
