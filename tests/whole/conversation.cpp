#include "tests/whole/conversation.hpp"

#include "tests/support/drive.hpp"

#include <array>
#include <csignal>
#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace kv {

tconversation::tconversation(const tpath& folder) {
  std::array<int, 2> to, from;
  EXPECT_EQ(pipe(to.data()) + pipe(from.data()), 0);
  const tpath settings = home_ / "settings", data = home_ / "data", program = built_file("tools/drive");
  make_folder(settings);
  make_folder(data);
  child_ = fork();
  if (child_ == 0) {
    dup2(to[0], STDIN_FILENO);
    dup2(from[1], STDOUT_FILENO);
    for (int pipe_end : {to[0], to[1], from[0], from[1]}) close(pipe_end);
    setenv("KELVORANE_SETTINGS", settings.native().c_str(), 1);
    setenv("KELVORANE_DATA", data.native().c_str(), 1);
    if (chdir(folder.native().c_str()) == 0) execl(program.native().c_str(), "drive", "Ambiente/idioma=1", nullptr);
    _exit(1);
  }
  close(to[0]);
  close(from[1]);
  to_ = to[1];
  from_ = from[0];
  signal(SIGPIPE, SIG_IGN);
}

tconversation::~tconversation() { kill(); }

void tconversation::begin(std::string_view joined) {
  const std::string lines = steps(std::string(joined));
  ended_ = ended_ || write(to_, lines.data(), lines.size()) < 0;
}

std::string tconversation::say(std::string_view joined) {
  constexpr std::string_view mark = "--done--\n";
  begin(std::string(joined) + ";echo --done--");
  std::string printed;
  std::array<char, 4096> buffer;
  while (!ended_ && !printed.ends_with(mark)) {
    const ssize_t count = read(from_, buffer.data(), buffer.size());
    if (count <= 0) ended_ = true;
    else printed.append(buffer.data(), static_cast<std::size_t>(count));
  }
  return ended_ ? printed : printed.substr(0, printed.size() - mark.size());
}

void tconversation::kill() {
  if (child_ == 0) return;
  ::kill(child_, SIGKILL);
  waitpid(std::exchange(child_, 0), nullptr, 0);
  close(to_);
  close(from_);
  ended_ = true;
}

}  // namespace kv
