#include "tests/support/drive.hpp"

#include <algorithm>

namespace kv {

namespace {
std::string shell_word(std::string_view text) {
  std::string word = "'";
  for (char letter : text) word += letter == '\'' ? std::string("'\\''") : std::string(1, letter);
  return word + "' ";
}
}  // namespace

std::string steps(std::string joined) {
  std::ranges::replace(joined, ';', '\n');
  return joined + "\n";
}

std::string tdrive::attempt(std::string_view script, const std::vector<std::string>& settings) {
  std::string command = "cd " + shell_word(folder_.folder().native()) + "&& ";
  for (const char* name : {"KELVORANE_SETTINGS", "KELVORANE_DATA"}) {
    make_folder(home_ / name);
    command.append(name).append("=").append(shell_word((home_ / name).native()));
  }
  command += shell_word(built_file("tools/drive").native());
  if (!std::exchange(has_run_, true)) command += "Ambiente/idioma=1 ";
  for (const std::string& setting : settings) command += shell_word(setting);
  const tpath output = home_ / "output";
  command += "<" + shell_word(home_.file("script", script).native()) + ">" + shell_word(output.native()) + "2>&1";
  const int status = std::system(command.c_str());
  return bytes_of(output) + (status == 0 ? "" : "exit " + std::to_string(WEXITSTATUS(status)) + "\n");
}

std::string tdrive::run(std::string_view script, const std::vector<std::string>& settings) {
  const std::string output = attempt(script, settings);
  const std::size_t last_line = output.rfind('\n', output.size() - 2) + 1;
  EXPECT_FALSE(output.substr(std::min(last_line, output.size())).starts_with("exit ")) << output;
  return output;
}

}  // namespace kv
