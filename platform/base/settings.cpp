#include "platform/base/settings.hpp"

#include "platform/base/codepage.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/letters.hpp"
#include "platform/base/words.hpp"
#include "platform/files/files.hpp"
#include "platform/files/user_folders.hpp"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <map>
#include <ranges>

namespace kv {
namespace {

constexpr int patience = 5000;

// "%3D" stands for "=": what would break a line apart, or end a name too early.
std::string escape(std::string_view text, std::string_view also) {
  constexpr std::string_view digits = "0123456789ABCDEF";
  std::string escaped;
  for (std::size_t i = 0; i < text.size(); ++i) {
    auto byte = static_cast<unsigned char>(text[i]);
    bool plain = byte >= 0x20 && byte != 0x7F && byte != '%' && also.find(text[i]) == also.npos;
    if (plain) escaped += text[i];
    else escaped.append({'%', digits[byte / 16], digits[byte % 16]});
  }
  return escaped;
}

std::string unescape(std::string_view escaped) {
  std::string text;
  for (std::size_t i = 0; i < escaped.size(); ++i) {
    unsigned char byte = 0;
    const char* from = escaped.data() + i + 1;
    if (escaped[i] == '%' && i + 2 < escaped.size() && std::from_chars(from, from + 2, byte, 16).ptr == from + 2) {
      text += static_cast<char>(byte);
      i += 2;
    } else {
      text += escaped[i];
    }
  }
  return text;
}

std::string quoted(std::string_view bytes) { return '"' + escape(bytes, "") + '"'; }

// A key or value as the file names it: "software/Zemtrova/Kelvorane/Ambiente/idioma"; a key ends in "/".
std::string name_in_file(std::string_view key, std::string_view name) {
  std::string whole;
  for (auto part : std::views::split(key, '\\'))
    if (!part.empty()) whole += escape(to_utf8({part.begin(), part.end()}), "/=") + '/';
  whole += escape(to_utf8(name), "/=");
  if (whole.ends_with(' ')) whole.replace(whole.size() - 1, 1, "%20");
  return whole;
}

struct tentry {
  std::string name;  // as it was first written
  std::string value;
};
using tentries = std::map<std::u32string, tentry>;  // each under its common_form

// Whether the last line lacks its end, as some editors leave it.
bool ends_open(tfile& file) {
  char last = '\n';
  if (file.size() > 0 && file.seek(file.size() - 1) == 0) file.read_record(last);
  return last != '\n';
}

// The settings of one root. Each line of the file says what one name holds from then on, so writing is adding a line:
// nobody's value gets lost, and a damaged line costs no other.
//
//   software/Zemtrova/Kelvorane/Ambiente/idioma = 2
//   software/Zemtrova/Kelvorane/Ambiente/desvio = 0.005
//   software/Zemtrova/Kelvorane/Empresa = "Metal Ltda"
//   software/Zemtrova/Kelvorane/Ambiente/idioma =              erased
//   software/Zemtrova/Kelvorane/Texto/                         a key, which may be empty
class tsettings_file {
 public:
  explicit tsettings_file(tpath path) : path_(std::move(path)) {}

  tsetting read(const std::string& name) {
    refresh();
    auto found = entries_.find(common_form(name));
    return found == entries_.end() ? tsetting() : tsetting::from_file(found->second.value);
  }

  int write(const std::string& name, const tsetting& value) { return add(change(name, value)); }

  int write(std::span<const tnamed_setting> settings) {
    std::string lines;
    for (const auto& [key, name, value] : settings) lines += change(name_in_file(key, name), value);
    return add(lines);
  }

  int make_key(const std::string& key) {
    refresh();
    return entries_.contains(common_form(key)) ? 0 : add(key + '\n');
  }

  int erase_key(const std::string& key) {
    std::string lines;
    for (const auto& [form, entry] : below(key)) lines += entry.name + " =\n";
    return add(lines);
  }

  // Adds the names of the keys right below one, each under the form that it is sorted by.
  void list_subkeys(const std::string& key, std::map<std::u32string, std::string>& names) {
    auto depth = std::ranges::count(key, '/');
    for (const auto& [form, entry] : below(key)) {
      if (std::ranges::count(entry.name, '/') <= depth) continue;
      auto part = *std::ranges::next(std::views::split(entry.name, '/').begin(), depth);
      std::string name = from_utf8(unescape({part.begin(), part.end()}));
      names.try_emplace(common_form(to_utf8(name)), name);
    }
  }

 private:
  // The line that gives a name its value; none when it has that already.
  std::string change(const std::string& name, const tsetting& value) {
    return read(name) == value ? "" : name + " = " + value.in_file() + '\n';
  }

  std::ranges::subrange<tentries::iterator> below(const std::string& key) {
    refresh();
    std::u32string form = common_form(key);
    auto first = entries_.lower_bound(form);
    return {first,
            std::find_if(first, entries_.end(), [&](const auto& entry) { return !entry.first.starts_with(form); })};
  }

  void refresh() {
    if (stamp_ == stamp_of(path_)) return;
    tfile file;
    int failed = file.open(path_, topen::read, patience);
    if (failed == 0) load(file);
    else if (failed == fault::file_missing) forget();
  }

  void forget() {
    entries_.clear();
    lines_ = 0;
    stamp_ = {};
  }

  // While the file is held, so that it can't change meanwhile.
  void load(tfile& file) {
    tfile_stamp now = stamp_of(path_);
    if (stamp_ == now) return;
    forget();
    for (std::string line; file.read_line(line);) take(line);
    if (file.result() == 0) stamp_ = now;
  }

  void take(std::string_view line) {
    constexpr std::string_view blanks = " \t\r";
    ++lines_;
    std::size_t mark = line.find('=');
    std::string name(trimmed(line.substr(0, mark), blanks));
    std::string value(mark == line.npos ? "" : trimmed(line.substr(mark + 1), blanks));
    if (mark == line.npos ? name.ends_with('/') : !tsetting::from_file(value).empty())
      entries_.try_emplace(common_form(name), tentry{name, ""}).first->second.value = value;
    else if (mark != line.npos && value.empty()) entries_.erase(common_form(name));
  }

  int add(const std::string& lines) {
    if (lines.empty()) return 0;
    tfile file;
    int failed = file.open(path_, topen::read_write, patience);
    if (failed == fault::file_missing) return begin(lines);
    if (failed != 0) return failed;
    load(file);
    if (file.append(ends_open(file) ? '\n' + lines : lines) != 0) return file.result();
    for (auto line : std::views::split(lines, '\n'))
      if (!line.empty()) take({line.begin(), line.end()});
    stamp_ = stamp_of(path_);
    int result = file.close();
    if (lines_ > 1000 + 4 * entries_.size()) tidy();
    return result;
  }

  int begin(const std::string& lines) {
    if (int failed = make_folder(path_.folder())) return failed;
    return change_whole_file(path_, tlinks::followed, [&](std::string& bytes) { bytes += lines; });
  }

  // Drops the lines that later ones have overtaken.
  void tidy() {
    change_whole_file(path_, tlinks::followed, [&](std::string& bytes) {
      forget();
      for (auto line : std::views::split(bytes, '\n')) take({line.begin(), line.end()});
      bytes.clear();
      for (const auto& [form, entry] : entries_)
        bytes += entry.name + (entry.value.empty() ? "\n" : " = " + entry.value + '\n');
    });
    forget();
  }

  tpath path_;
  tentries entries_;
  std::size_t lines_ = 0;
  tfile_stamp stamp_{};
};

tsettings_file& file_at(const tpath& path) {
  static std::map<std::string, tsettings_file> files;
  return files.try_emplace(path.native(), path).first->second;
}

// The files that hold a root, the one that is read first in front.
std::vector<tsettings_file*> files_of(tsettings_root root) {
  if (root == tsettings_root::user) return {&file_at(user_settings_folder() / "settings")};
  return {&file_at(user_settings_folder() / "machine-settings"), &file_at(machine_settings_folder() / "settings")};
}

}  // namespace

tsetting::tsetting(std::int32_t number) : stored_(std::to_string(number)) {}

tsetting::tsetting(double real) {
  std::array<char, 32> digits;
  if (std::isfinite(real)) {
    stored_.assign(digits.data(), std::to_chars(digits.data(), digits.data() + digits.size(), real).ptr);
    if (stored_.find_first_of(".e") == stored_.npos) stored_ += ".0";
  } else {
    auto bits = std::bit_cast<std::uint64_t>(real);
    stored_ =
        "0x" + std::string(digits.data(), std::to_chars(digits.data(), digits.data() + digits.size(), bits, 16).ptr);
  }
}

tsetting::tsetting(std::string_view text) : stored_(quoted(to_utf8(text))) {}
tsetting::tsetting(const tpath& path) : stored_(quoted(path.native())) {}

tsetting tsetting::from_file(std::string_view stored) {
  tsetting setting;
  setting.stored_ = stored;
  return setting.number() || setting.real() || setting.path() ? setting : tsetting();
}

std::optional<std::int32_t> tsetting::number() const { return number_of<std::int32_t>(stored_); }

std::optional<double> tsetting::real() const {
  if (number()) return {};
  if (!stored_.starts_with("0x")) return number_of<double>(stored_);
  auto bits = number_of<std::uint64_t>(std::string_view(stored_).substr(2), 16);
  return bits ? std::optional(std::bit_cast<double>(*bits)) : std::nullopt;
}

std::optional<tpath> tsetting::path() const {
  bool is_text = stored_.size() >= 2 && stored_.front() == '"' && stored_.back() == '"';
  return is_text ? std::optional(tpath(unescape({stored_.data() + 1, stored_.size() - 2}))) : std::nullopt;
}

std::optional<std::string> tsetting::text() const {
  auto bytes = path();
  return bytes ? std::optional(from_utf8(bytes->native())) : std::nullopt;
}

tsetting read_setting(tsettings_root root, std::string_view key, std::string_view name) {
  for (tsettings_file* file : files_of(root)) {
    tsetting value = file->read(name_in_file(key, name));
    if (!value.empty()) return value;
  }
  return {};
}

int write_setting(tsettings_root root, std::string_view key, std::string_view name, const tsetting& value) {
  auto files = files_of(root);
  std::string whole_name = name_in_file(key, name);
  int result = files.back()->write(whole_name, value);
  if (files.size() == 1) return result;
  return files.front()->write(whole_name, result == 0 ? tsetting() : value);
}

int write_user_settings(std::span<const tnamed_setting> settings) {
  return files_of(tsettings_root::user).front()->write(settings);
}

int erase_setting(tsettings_root root, std::string_view key, std::string_view name) {
  int result = 0;
  for (tsettings_file* file : files_of(root)) {
    int failed = file->write(name_in_file(key, name), {});
    if (result == 0) result = failed;
  }
  return result;
}

int make_settings_key(tsettings_root root, std::string_view key) {
  return files_of(root).back()->make_key(name_in_file(key, ""));
}

int erase_settings_key(tsettings_root root, std::string_view key) {
  int result = 0;
  for (tsettings_file* file : files_of(root)) {
    int failed = file->erase_key(name_in_file(key, ""));
    if (result == 0) result = failed;
  }
  return result;
}

std::vector<std::string> settings_subkeys(tsettings_root root, std::string_view key) {
  std::map<std::u32string, std::string> names;
  for (tsettings_file* file : files_of(root)) file->list_subkeys(name_in_file(key, ""), names);
  auto values = names | std::views::values;
  return {values.begin(), values.end()};
}

}  // namespace kv
