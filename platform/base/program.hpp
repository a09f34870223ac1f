#pragma once
// The running program, the folder that it belongs to, and the machine names that a program file declares.
#include "platform/base/codepage.hpp"
#include "platform/files/path.hpp"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The file of the running program: its folder() and stem() are the program's folder and name.
tpath own_program();
// The path by which it was started, which may be a link to that file.
tpath started_program();
// What stood behind the program's name when it was started.
std::vector<std::string> command_line();

// Where bib/, fontes/, pos/, texts and pictures lie, also for the programs in pos/ and for tools. The installation can
// name another folder: "programa" under the machine root.
tpath program_folder();

// What the programs write beside themselves stands in a folder of the user's own where the program folder is read-only.
// So ask here for a file such as "bib/tecno.ero": the user's own one comes first.
tpath program_file(std::string_view name);
// Where to write it: a file that exists already is there with all it holds, and so is its folder. A message number,
// 0 = success.
int writable_program_file(std::string_view name, tpath& file);
// Whether that is program_file() itself, and no copy is made.
bool is_written_in_place(std::string_view name);
// The names in a folder such as "pos" that match a mask, sorted, each once.
std::vector<std::string> list_program_files(std::string_view folder, std::string_view mask);

// The name of the machine that a post-processor serves, in Portuguese, English, Spanish and French.
using tmachine_names = std::array<std::string, 4>;

// Four texts, each with a zero behind it.
template <std::size_t A, std::size_t B, std::size_t C, std::size_t D>
consteval std::array<char, A + B + C + D> machine_names(const char (&portuguese)[A], const char (&english)[B],
                                                        const char (&spanish)[C], const char (&french)[D]) {
  std::array<char, A + B + C + D> bytes{};
  std::size_t end = 0;
  for (std::string_view utf8 : {std::string_view(portuguese, A - 1), std::string_view(english, B - 1),
                                std::string_view(spanish, C - 1), std::string_view(french, D - 1)}) {
    for (std::size_t at = 0; at < utf8.size();) bytes[end++] = codepage_byte(next_code_point(utf8, at));
    ++end;
  }
  return bytes;
}

inline constexpr std::string_view machine_names_section = ".kelvorane.names";

// A program declares its machine names in a section of its own file, and has them as `own_machine_names`:
//
//   KELVORANE_MACHINE_NAMES("Fresadora", "Milling machine", "Fresadora", "Fraiseuse");
#define KELVORANE_MACHINE_NAMES(...)                                                                   \
  [[gnu::section(".kelvorane.names"), gnu::used, gnu::retain]] constexpr auto own_machine_name_bytes = \
      kv::machine_names(__VA_ARGS__);                                                                  \
  [[maybe_unused]] constexpr std::string_view own_machine_names(own_machine_name_bytes.data(),         \
                                                                own_machine_name_bytes.size())

// What a program file declares, read without running it; nothing from any other file.
std::optional<tmachine_names> read_machine_names(const tpath& program);

}  // namespace kv
