#include "common/sequences/kept_files.hpp"

#include "common/sequences/sequence_files.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>

namespace kv {
namespace {

constexpr tkept newest_last[] = {tkept::as_saved, tkept::as_posted};

struct tfiles {
  tpath sequence, program, report;
};

tfiles present_files(const tpath& document, int number) {
  return {find_path(seq_file_name(document, number)), find_path(cnc_file_name(document, number)),
          find_path(rel_file_name(document, number))};
}

tfiles kept_files(const tpath& document, int number, tkept kept) {
  const auto named = [&](const char* as_saved, const char* as_posted) {
    return seq_file_name(document, number).with_extension(kept == tkept::as_saved ? as_saved : as_posted);
  };
  return {named(".s0~", ".s1~"), named(".c0~", ".c1~"), named(".r0~", ".r1~")};
}

bool has_job(const tpath& document) { return !index_file_name(document).empty(); }

tpath kept_index(const tpath& document) { return index_file_name(document).with_extension(".i0~"); }

int unless_missing(int result) { return result == fault::file_missing ? 0 : result; }

// The sequence last: as long as it is there, the others are known to be of it.
int erase(const tfiles& files) {
  for (const tpath& file : {files.program, files.report, files.sequence})
    if (const int error = unless_missing(erase_file(file))) return error;
  return 0;
}

// An empty sequence file tells that there was none.
int keep(const tfiles& present, const tfiles& kept) {
  int error = unless_missing(rename_file(present.program, kept.program));
  if (error == 0) error = unless_missing(rename_file(present.report, kept.report));
  if (error == 0) error = rename_file(present.sequence, kept.sequence);
  if (error == fault::file_missing) error = replace_whole_file(kept.sequence, "");
  if (error == 0) return 0;
  rename_file(kept.program, present.program);
  rename_file(kept.report, present.report);
  return error;
}

int keep_index(const tpath& document) {
  const tpath kept = kept_index(document);
  if (file_exists(kept)) return 0;
  std::string index;
  const int error = unless_missing(read_whole_file(find_path(index_file_name(document)), index));
  return error != 0 ? error : replace_whole_file(kept, index);
}

bool is_empty(const tpath& path) {
  tfile file;
  return file.open(path, topen::read) == 0 && file.size() == 0;
}

int restore_index(const tpath& document) {
  std::string saved;
  if (const int error = read_whole_file(kept_index(document), saved)) return unless_missing(error);
  const tpath index = find_path(index_file_name(document));
  const int error = saved.empty() ? unless_missing(erase_file(index))
                                  : change_whole_file(index, [&](std::string& names) { names = saved; });
  return error != 0 ? error : drop_kept_index(document);
}

int restore_sequence(const tpath& document, int number) {
  const bool was_changed = file_exists(kept_files(document, number, tkept::as_saved).sequence);
  const int error = was_changed ? take_back(document, number, tkept::as_saved) : 0;
  return error != 0 ? error : erase(kept_files(document, number, tkept::as_posted));
}

}  // namespace

int keep_files(const tpath& document, int number) {
  if (!has_job(document)) return 0;
  if (const int error = keep_index(document)) return error;
  const tfiles present = present_files(document, number);
  const bool is_saved = !file_exists(kept_files(document, number, tkept::as_saved).sequence);
  if (!is_saved && !file_exists(present.program)) return erase(present);
  const tfiles kept = kept_files(document, number, is_saved ? tkept::as_saved : tkept::as_posted);
  const int error = erase(kept);
  return error != 0 ? error : keep(present, kept);
}

int withdraw_sequence(const tpath& document, int number) {
  const tfiles present = present_files(document, number);
  const bool has_files = file_exists(present.sequence) || file_exists(present.program) || file_exists(present.report);
  if (!has_files && read_sequence_name(document, number).empty()) return 0;
  const int error = keep_files(document, number);
  return error != 0 ? error : write_sequence_name(document, number, "");
}

std::vector<tkept> kept_of(const tpath& document, int number) {
  std::vector<tkept> all;
  for (const tkept kept : newest_last)
    if (file_exists(kept_files(document, number, kept).sequence)) all.push_back(kept);
  return all;
}

int read_kept_sequence(const tpath& document, int number, tkept kept, std::vector<telement>& records) {
  const int error = read_records(kept_files(document, number, kept).sequence, records);
  return error == 0 && records.empty() ? fault::file_missing : error;
}

int take_back(const tpath& document, int number, tkept which) {
  const tfiles present = present_files(document, number), kept = kept_files(document, number, which);
  int error = erase(present);
  if (error == 0)
    error = is_empty(kept.sequence) ? erase_file(kept.sequence) : rename_file(kept.sequence, present.sequence);
  if (error == 0) error = unless_missing(rename_file(kept.program, present.program));
  if (error == 0) error = unless_missing(rename_file(kept.report, present.report));
  return error;
}

int restore_saved_files(const tpath& document) {
  if (!has_job(document)) return 0;
  int first_error = 0;
  for (const int number : numbers_with_kept_files(document))
    if (const int error = restore_sequence(document, number); first_error == 0) first_error = error;
  const int error = restore_index(document);
  return first_error != 0 ? first_error : error;
}

std::vector<int> numbers_with_kept_files(const tpath& document) {
  std::vector<int> numbers;
  if (!has_job(document)) return numbers;
  const std::string stem = index_file_name(document).stem();
  for (const char* kind : {".???.?0~", ".???.?1~"})
    for (const std::string& name : list_names(document.folder(), stem + kind))
      if (const auto code = text_to_int(name.substr(name.size() - 7, 3))) numbers.push_back(*code + 1);
  std::ranges::sort(numbers);
  const auto [first, last] = std::ranges::unique(numbers);
  numbers.erase(first, last);
  return numbers;
}

int drop_kept_files(const tpath& document, int number) {
  for (const tkept kept : newest_last)
    if (const int error = erase(kept_files(document, number, kept))) return error;
  return 0;
}

int retire_kept_files(const tpath& document, int number) {
  const tpath old = find_path(old_cnc_file_name(document, number));
  for (const tkept kept : newest_last) {
    const tpath program = kept_files(document, number, kept).program;
    if (!file_exists(program)) continue;
    int error = unless_missing(erase_file(old));
    if (error == 0) error = rename_file(program, old);
    if (error != 0) return error;
  }
  return drop_kept_files(document, number);
}

int drop_kept_index(const tpath& document) {
  return has_job(document) ? unless_missing(erase_file(kept_index(document))) : 0;
}

}  // namespace kv
