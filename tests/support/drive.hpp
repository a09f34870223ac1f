#pragma once
// Runs scripts through the real main window with build/tools/drive (docs/drive.md). The runs of one object share their
// start folder, their settings and their data:
//
//   tdrive program;
//   EXPECT_EQ(program.run("command 135\nview\n"), "view -100.0000 100.0000 -75.0000 75.0000 2.0000\n");
#include "tests/support/scratch.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Lines, from a text that has ";" between them.
std::string steps(std::string joined);

class tdrive {
 public:
  // What the script prints, in English unless the settings say otherwise. A step that can't be done fails the test.
  std::string run(std::string_view script, const std::vector<std::string>& settings = {});
  // The same for a script that may fail: what went to standard error follows the rest, and then "exit N" unless N is 0.
  std::string attempt(std::string_view script, const std::vector<std::string>& settings = {});

  const tscratch& folder() const { return folder_; }

 private:
  tscratch folder_, home_;
  bool has_run_ = false;
};

}  // namespace kv
