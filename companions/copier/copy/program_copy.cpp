#include "companions/copier/copy/program_copy.hpp"

#include "common/faults.hpp"
#include "common/text/format.hpp"
#include "platform/base/faults.hpp"
#include "platform/files/files.hpp"

#include <filesystem>
#include <list>
#include <map>
#include <utility>

namespace kv {
namespace {

constexpr std::size_t longest_iso_stem = 8;
constexpr std::string_view line_end = "\r\n";

// What they hold, by their native names.
using tcopied_files = std::map<std::string, std::string>;

std::string base_36(int number) {
  constexpr std::string_view digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  return (number < 36 ? "" : base_36(number / 36)) + digits[number % 36];
}

class tscript_splitter {
 public:
  tscript_splitter(const tpath& target, tcopied_files& files)
      : folder_(target.folder()), stem_(target.stem()), files_(files), current_(&files[target.name()]) {}

  // A message number.
  int write_agie_script(std::string line) {
    if (line == "@SCRIPT") begin_script();
    else if (line == "@ISO") begin_section();
    else if (!line.empty()) current_->append(in_script_ ? with_names(line) : line).append(line_end);
    return error_;
  }

 private:
  void begin_script() {
    in_script_ = true;
    reference_ = &files_[stem_ + ".sbr"];
    *reference_ = ".LONGNAME " + tpath(stem_).text() + ".sbl;" + std::string(line_end);
  }

  // The sections are numbered anew, and so get the names that the script has called.
  void begin_section() {
    if (std::exchange(in_script_, false)) iso_count_ = 0;
    const tpath name = next_iso_name();
    if (!reference_) error_ = fault::file_not_open;
    if (error_ != 0) return;
    *reference_ += "AGIE.USING_" + name.text() + " IMPORT " + (folder_ / name.native()).text() + ";";
    *reference_ += line_end;
    current_ = &files_[name.native()];
    current_->clear();
  }

  std::string with_names(std::string line) {
    constexpr std::string_view own_name = R"(????????.???)", section_name = "########.###";
    if (const std::size_t at = line.find(own_name); at != line.npos)
      return line.replace(at, own_name.size(), tpath(stem_).text());
    if (const std::size_t at = line.find(section_name); at != line.npos)
      return line.replace(at, section_name.size(), next_iso_name().text());
    return line;
  }

  tpath next_iso_name() {
    const tpath stem(stem_ + base_36(iso_count_++));
    if (stem.text().size() > longest_iso_stem) error_ = fault::output_name_too_long;
    return tpath(stem.native() + ".iso");
  }

  const tpath folder_;
  const std::string stem_;
  tcopied_files& files_;
  std::string *current_, *reference_ = nullptr;
  bool in_script_ = false;
  int iso_count_ = 0, error_ = 0;
};

int make_files(const tcopier_machine& machine, tfile& source, const tpath& target, tcopied_files& files,
               const std::function<void(std::int64_t)>& progress) {
  constexpr char without_code = '\xFE', end_of_text = 26;
  tscript_splitter splitter(target, files);
  std::string& main_file = files[target.name()];
  std::int64_t bytes = 0;
  for (std::string line; source.read_line(line);) {
    delete_char(line, without_code);
    if (!machine.takes_scripts()) main_file.append(line).append(line_end);
    else if (const int failed = splitter.write_agie_script(line)) return failed;
    progress(bytes += std::ssize(line) + std::ssize(line_end));
  }
  if (machine.takes_end_of_text()) main_file += end_of_text;
  return source.result();
}

// The main file comes last: a machine that finds it finds what it calls.
int write_files(const tcopied_files& files, const tpath& source, const tpath& target) {
  std::list<tfile_replacement> written;
  for (const auto& [name, bytes] : files) {
    const tpath path = target.folder() / name;
    std::error_code missing;
    if (std::filesystem::equivalent(path.native(), source.native(), missing)) return fault::file_in_use;
    const auto place = name == target.name() ? written.end() : written.begin();
    tfile& file = written.emplace(place, path, tright::folder)->file();
    file.write(bytes);
    if (const int failed = file.flush()) return failed;
  }
  for (tfile_replacement& replacement : written) {
    replacement.commit();
    if (const int failed = replacement.file().close()) return failed;
  }
  return 0;
}

}  // namespace

int copy_target(const tcopier_machine& machine, const tpath& folder, const std::string& output_name, tpath& target) {
  std::string name = tpath(output_name).name();
  if (machine.takes_bare_names()) name = lower_str(name.substr(0, name.find_last_not_of('.') + 1));
  if (machine.takes_scripts()) {
    const std::size_t extension = name.rfind('.');
    const std::string stem = name.substr(0, extension);
    const tpath short_stem(stem.substr(0, stem.rfind('.')));
    if (short_stem.text().size() >= longest_iso_stem) return fault::output_name_too_long;
    name = short_stem.empty() ? "" : short_stem.native() + name.substr(stem.size());
  }
  if (folder.empty() || name.empty()) return fault::value_out_of_range;
  target = find_path(folder) / name;
  return 0;
}

int copy_program(const tcopier_machine& machine, const tpath& source, const tpath& target,
                 const std::function<void(std::int64_t)>& progress) {
  tfile program;
  if (program.open(find_path(source), topen::read) != 0) return fault::program_not_found;
  tcopied_files files;
  if (const int failed = make_files(machine, program, target, files, progress)) return failed;
  return write_files(files, program.path(), target);
}

}  // namespace kv
