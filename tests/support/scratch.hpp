#pragma once
// A folder of its own for each test, and a second program.
#include "platform/files/files.hpp"
#include "tests/support/folders.hpp"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace kv {

class tscratch {
 public:
  tscratch() {
    std::string made = (std::filesystem::temp_directory_path() / "kelvorane-scratch-XXXXXX").string();
    if (!mkdtemp(made.data())) std::abort();
    chmod(made.c_str(), 0755);  // for tests that give up their rights
    folder_ = tpath(made);
  }
  ~tscratch() {
    std::error_code ignored;
    std::filesystem::remove_all(folder_.native(), ignored);
  }
  tscratch(const tscratch&) = delete;
  tscratch& operator=(const tscratch&) = delete;

  tpath operator/(std::string_view name) const { return folder_ / name; }
  const tpath& folder() const { return folder_; }
  // A file with these bytes.
  tpath file(std::string_view name, std::string_view bytes) const {
    tpath path = folder_ / name;
    std::ofstream out(path.native(), std::ios::binary);  // not flushed to the disk: some tests write hundreds
    out.write(bytes.data(), std::ssize(bytes));
    out.close();
    EXPECT_TRUE(out) << path.native();
    return path;
  }

 private:
  tpath folder_;
};

inline std::string bytes_of(const tpath& path) {
  std::string bytes;
  EXPECT_EQ(read_whole_file(path, bytes), 0) << path.native();
  return bytes;
}

// Runs as another program beside this one; result() waits for its number from 0 to 255.
class tother_program {
 public:
  template <class T>
  explicit tother_program(T run) : id_(fork()) {
    if (id_ == 0) _exit(run());
  }
  int result() {
    int status = 0;
    waitpid(id_, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

 private:
  pid_t id_;
};

}  // namespace kv
