#pragma once
// A main window that gets its next steps when the last are done (docs/drive.md), and may be killed meanwhile.
#include "tests/support/scratch.hpp"

#include <string>
#include <string_view>
#include <sys/types.h>

namespace kv {

class tconversation {
 public:
  explicit tconversation(const tpath& folder);
  ~tconversation();
  tconversation(const tconversation&) = delete;
  tconversation& operator=(const tconversation&) = delete;

  // What the steps print, joined by ";" as in steps(). Without an answer the program has ended.
  std::string say(std::string_view joined);
  // Doesn't wait for them.
  void begin(std::string_view joined);
  void kill();
  bool has_ended() const { return ended_; }

 private:
  tscratch home_;
  pid_t child_ = 0;
  int to_ = -1, from_ = -1;
  bool ended_ = false;
};

}  // namespace kv
