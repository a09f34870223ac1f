#include "post/wire/t_codes/technology_files.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/program.hpp"
#include "platform/files/files.hpp"
#include "post/engine/number_text.hpp"
#include "post/engine/post_error.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace kv {
namespace {

constexpr int highest_byte = 255;

std::string key_of(std::string_view text) { return upper_str(remove_blanks(text)); }

// The operator's own INI file can lie in his folder while the technologies are still in the program's, or the other
// way round.
tpath technology_path(std::string_view name, const tpath& ini) {
  constexpr std::string_view leaves_folder("/\\\0", 3);
  if (name.empty() || name.find_first_of(leaves_folder) != std::string_view::npos) return {};
  std::string native = tpath::from_text(name).native();
  bool is_installed =
      ini.empty() || ini == program_file("pos/" + ini.name()) || ini.folder() == program_folder() / "pos/outros";
  return find_path(is_installed ? program_file("pos/" + native) : ini.folder() / native);
}

void remove_frame(std::string& line) {
  if (line.starts_with('"')) line.erase(0, 1);
  if (line.ends_with('"')) line.pop_back();
  if (line.ends_with(';')) line.pop_back();
}

// Of a line such as "C999=0.000".
bool has_zero_value(std::string_view key) {
  constexpr std::size_t value_place = 5;
  std::string_view value = key.substr(std::min(value_place, key.size()));
  return !(std::fabs(read_real(value.substr(0, value.find_first_not_of("+-.0123456789"))).value_or(0)) > 0.0005);
}

}  // namespace

const ttechnology_file* ttechnology_files::find(std::string_view name) const {
  auto found = std::ranges::find(files_, key_of(name), &ttechnology_file::name);
  return found == files_.end() ? nullptr : &*found;
}

std::vector<std::string> ttechnology_files::add(std::string_view name, const tpath& ini) {
  if (find(name)) return {};
  ttechnology_file& technology = files_.emplace_back(ttechnology_file{key_of(name), conditions_});
  tpath path = technology_path(name, ini);
  tfile file;
  if (!file_exists(path) || file.open(path, topen::read) != 0) refuse(fault::no_technology);
  std::vector<std::string> lines;
  for (std::string line; file.read_line(line);) {
    remove_frame(line);
    std::string key = key_of(line);
    if (key.empty()) break;
    if (key.starts_with('(') && key.ends_with(')')) continue;
    if (key.starts_with("QAIC")) qaic_line = key;
    else if (take_line(line, key, technology)) lines.push_back(line);
  }
  if (file.result() != 0) refuse(file.result());
  return lines;
}

bool ttechnology_files::take_line(std::string& line, const std::string& key, ttechnology_file& file) {
  constexpr int of_all_files = 999;
  char letter = key.front();
  if (letter != 'C' && letter != 'H') return file.has_plain_lines = true;
  std::string word = key.substr(0, 4), digits = word.substr(1);
  if (digits.empty() || digits.find_first_not_of("0123456789") != std::string::npos) refuse(fault::value_out_of_range);
  int number = text_to_int(digits).value_or(0);
  if (number == of_all_files) return !has_zero_value(key) || !std::exchange(has_zero_line_, true);
  if (letter == 'H' && number > highest_byte) refuse(fault::offset_too_high);
  number += file.code_base;
  if (number == 0) file.has_plain_lines = true;
  if (std::size_t at = line.find(word); at != std::string::npos) {
    std::string renumbered(1, letter);
    append_integer(renumbered, number, 3);
    line.replace(at, word.size(), renumbered);
    if (letter == 'C') ++conditions_;
  }
  return true;
}

twire_setting read_wire_setting(const tini& ini, int index) {
  std::string rest = remove_blanks(ini.text("wtws", int_to_str(index)));
  if (rest.empty()) refuse(fault::no_cutting_condition);
  std::array<int, 3> values{};
  for (int& value : values) {
    std::string field = rest.substr(0, rest.find(','));
    rest.erase(0, field.size() + 1);
    value = text_to_int(field).value_or(0);
    if (value < 0 || value > highest_byte) refuse(fault::value_out_of_range);
  }
  return {values[0], values[1], values[2] != 0};
}

}  // namespace kv
