#include "platform/base/ini.hpp"

#include "platform/base/letters.hpp"
#include "platform/base/words.hpp"
#include "platform/files/files.hpp"

#include <algorithm>
#include <charconv>

namespace kv {
namespace {

// What a line says, without its end and the blanks around it.
std::string_view said(std::string_view line) { return trimmed(line.substr(0, line.find_last_not_of("\r\n") + 1)); }

bool is_comment(std::string_view line) { return said(line).starts_with(';'); }

std::optional<std::string_view> section_name(std::string_view line) {
  std::string_view text = said(line);
  std::size_t end = text.rfind(']');
  if (!text.starts_with('[') || end == text.npos) return {};
  return trimmed(text.substr(1, end - 1));
}

std::string_view value_in(std::string_view line) { return trimmed(said(line).substr(said(line).find('=') + 1)); }

bool is_quoted(std::string_view value) {
  return value.size() >= 2 && value.front() == value.back() && (value.front() == '"' || value.front() == '\'');
}

std::string one_line(std::string_view text) {
  std::string line(text);
  std::ranges::replace(line, '\r', ' ');
  std::ranges::replace(line, '\n', ' ');
  return line;
}

// Quotes keep what a reader would drop.
std::string stored(std::string_view value) {
  std::string line = one_line(value);
  return is_quoted(line) || trimmed(line).size() != line.size() ? '"' + line + '"' : line;
}

}  // namespace

tini::tini(std::string_view bytes) {
  while (!bytes.empty()) {
    std::size_t length = std::min(bytes.find('\n'), bytes.size() - 1) + 1;
    lines_.emplace_back(bytes.substr(0, length));
    bytes.remove_prefix(length);
  }
}

std::string tini::bytes() const {
  std::string all;
  for (const std::string& line : lines_) all += line;
  return all;
}

std::vector<std::string> tini::sections() const {
  std::vector<std::string> names;
  for (const std::string& line : lines_)
    if (auto name = section_name(line)) names.emplace_back(*name);
  return names;
}

std::string tini::text(std::string_view section, std::string_view key, std::string_view missing) const {
  std::optional<std::size_t> at = find_key(section, key);
  if (!at) return std::string(missing);
  std::string_view value = value_in(lines_[*at]);
  return std::string(is_quoted(value) ? value.substr(1, value.size() - 2) : value);
}

int tini::number(std::string_view section, std::string_view key, int missing) const {
  std::string value = text(section, key);
  if (value.empty()) return missing;
  int number = 0;
  std::string_view digits = trimmed(value);
  if (digits.starts_with('+')) digits.remove_prefix(1);
  std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return number;
}

std::vector<std::string> tini::lines(std::string_view section) const {
  std::vector<std::string> found;
  trange range = find_section(section).value_or(trange{});
  for (std::size_t at = range.first; at < range.last; ++at)
    if (!said(lines_[at]).empty() && !is_comment(lines_[at])) found.emplace_back(said(lines_[at]));
  return found;
}

void tini::set(std::string_view section, std::string_view key, std::string_view value) {
  if (std::optional<std::size_t> at = find_key(section, key)) {
    std::string_view old = value_in(lines_[*at]);
    lines_[*at].replace(std::size_t(old.data() - lines_[*at].data()), old.size(), stored(value));
    return;
  }
  insert(end_of_text(made_section(section)), one_line(key) + '=' + stored(value));
}

void tini::set_lines(std::string_view section, const std::vector<std::string>& lines) {
  trange old = made_section(section);
  lines_.erase(lines_.begin() + old.first, lines_.begin() + end_of_text(old));
  for (std::size_t i = 0; i < lines.size(); ++i) insert(old.first + i, one_line(lines[i]));
}

void tini::erase(std::string_view section, std::string_view key) {
  if (std::optional<std::size_t> at = find_key(section, key)) lines_.erase(lines_.begin() + *at);
}

void tini::erase_section(std::string_view section) {
  if (std::optional<trange> old = find_section(section))
    lines_.erase(lines_.begin() + old->first - 1, lines_.begin() + old->last);
}

std::optional<tini::trange> tini::find_section(std::string_view section) const {
  auto is_wanted = [&](const std::string& line) {
    std::optional<std::string_view> name = section_name(line);
    return name && same_name(*name, trimmed(section));
  };
  auto header = std::ranges::find_if(lines_, is_wanted);
  if (header == lines_.end()) return {};
  auto next = std::find_if(header + 1, lines_.end(), [](const std::string& line) { return section_name(line); });
  return trange{std::size_t(header - lines_.begin()) + 1, std::size_t(next - lines_.begin())};
}

tini::trange tini::made_section(std::string_view section) {
  if (std::optional<trange> found = find_section(section)) return *found;
  insert(lines_.size(), '[' + one_line(section) + ']');
  return {lines_.size(), lines_.size()};
}

std::optional<std::size_t> tini::find_key(std::string_view section, std::string_view key) const {
  trange range = find_section(section).value_or(trange{});
  for (std::size_t at = range.first; at < range.last; ++at) {
    std::string_view line = said(lines_[at]);
    std::size_t equals = line.find('=');
    if (equals != line.npos && !is_comment(line) && same_name(trimmed(line.substr(0, equals)), trimmed(key))) return at;
  }
  return {};
}

// Before the empty lines that part a section from the next one.
std::size_t tini::end_of_text(trange lines) const {
  while (lines.last > lines.first && said(lines_[lines.last - 1]).empty()) --lines.last;
  return lines.last;
}

void tini::insert(std::size_t at, std::string_view line) {
  std::string end = lines_.empty() || !lines_[0].ends_with('\n') || lines_[0].ends_with("\r\n") ? "\r\n" : "\n";
  if (at > 0 && !lines_[at - 1].ends_with('\n')) lines_[at - 1] += end;
  lines_.insert(lines_.begin() + at, std::string(line) + end);
}

tini read_ini(const tpath& path) {
  std::string bytes;
  return read_whole_file(find_path(path), bytes) == 0 ? tini(bytes) : tini();
}

int change_ini(const tpath& path, const std::function<void(tini&)>& change) {
  return change_whole_file(find_path(path), tlinks::followed, [&](std::string& bytes) {
    tini ini(bytes);
    change(ini);
    bytes = ini.bytes();
  });
}

}  // namespace kv
