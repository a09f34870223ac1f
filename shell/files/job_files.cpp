#include "shell/files/job_files.hpp"

#include "common/dialogs/ui.hpp"
#include "common/records/comparison.hpp"
#include "common/sequences/kept_files.hpp"
#include "common/sequences/sequence_files.hpp"
#include "drawing/display/graphics_device.hpp"
#include "drawing/screen/screen_window.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/letters.hpp"
#include "shell/files/document_files.hpp"
#include "shell/window/sequence_writers.hpp"

#include <algorithm>
#include <optional>
#include <utility>

namespace kv {

namespace {

void drop_dead_steps(tdocument& document) {
  auto& sequences = document.sequences().sequences;
  for (const auto& sequence : sequences) {
    std::erase_if(sequence->items, [&](const tseq_item& item) {
      return item.kind() == sq_null || (item.kind() == sq_num && !document.find_object_by_id(item.object_id()));
    });
  }
  std::erase_if(sequences,
                [](const auto& sequence) { return sequence->items.empty() && sequence->name.view().empty(); });
}

// In the message that is shown next.
int name_machining(tmain_window& main, const tsequence_result& failed) {
  if (failed.error != 0) main.ui().errors.set_error_text(failed.object_name);
  return failed.error;
}

tsequence_result first_failed(const std::vector<tsequence_result>& results) {
  const auto failed = std::ranges::find_if(results, [](const auto& result) { return result.error != 0; });
  return failed == results.end() ? tsequence_result{} : *failed;
}

void show_warnings_of(tmain_window& main, const std::vector<tsequence_result>& results) {
  std::vector<tsequence_warning> warnings;
  for (const tsequence_result& result : results)
    warnings.insert(warnings.end(), result.warnings.begin(), result.warnings.end());
  show_warnings(main, warnings);
}

// --- one sequence and its files

using tnumbers = std::bitset<tseq_list::most + 1>;

// Of the drawing, which the files follow.
enum class tstate { saved, unsaved };

// One that can't be made has no file.
bool tells(int read, const std::vector<telement>& records, const tmade_sequence& made) {
  if (made.result.error != 0) return read == fault::file_missing;
  return read == 0 && read_alike(made.records, records);
}

std::optional<tkept> kept_alike(const tpath& job, int number, const tmade_sequence& made) {
  std::vector<telement> records;
  for (const tkept kept : kept_of(job, number))
    if (tells(read_kept_sequence(job, number, kept, records), records, made)) return kept;
  return {};
}

// First, since whoever finds the new sequence takes the program for its own.
int make_room(const tpath& job, int number, tstate state) {
  return state == tstate::saved ? put_program_aside(job, number) : keep_files(job, number);
}

int replace_files(const tpath& job, int number, const tmade_sequence& made, tstate state) {
  if (const auto kept = kept_alike(job, number, made)) {
    // There is one place for programs of unsaved changes: the one that comes back has it, and the present one goes.
    const int error = *kept == tkept::as_saved ? keep_files(job, number) : 0;
    return error != 0 ? error : take_back(job, number, *kept);
  }
  if (const int error = make_room(job, number, state)) return error;
  const tsequence_result written = write_sequence_file(made, job, number);
  if (made.result.error == 0) return written.error;
  return file_exists(find_path(seq_file_name(job, number))) ? fault::access_denied : 0;
}

struct tupdated {
  int error = 0;
  bool replaced = false;
};

// Only a file that is missing, or was read, can tell something else than the drawing. No other is touched.
tupdated update_files(const tdocument& document, const tpath& job, tsequence& sequence, const tmade_sequence& made,
                      tstate state) {
  sequence.modified = true;
  std::vector<telement> records;
  const int read = read_sequence_file(document.name(), sequence.number, records);
  if (read != 0 && read != fault::file_missing && read != fault::damaged_file) return {read};
  const bool differs = !tells(read, records, made);
  if (differs && job.empty()) return {fault::access_denied};
  if (differs)
    if (const int error = replace_files(job, sequence.number, made, state)) return {error};
  sequence.modified = made.result.error != 0;
  return {0, differs};
}

int forget_sequence(const tpath& job, int number, tstate state) {
  int error = state == tstate::saved ? erase_file(find_path(seq_file_name(job, number))) : 0;
  if (error == 0 || error == fault::file_missing) error = make_room(job, number, state);
  return error != 0 ? error : write_sequence_name(job, number, "");
}

// --- all of them

// Replaces what differs, and keeps the first error of a file.
class tjob_update {
 public:
  explicit tjob_update(const tdocument& document)
      : document_(document),
        job_(document.job_path()),
        state_(document.any_modified() ? tstate::unsaved : tstate::saved) {
    error = read_sequence_names(document.name(), names_);
    if (error != 0) return;
    for (const auto& sequence : document.sequences().sequences) update(*sequence);
    for (int number = 1; number <= tseq_list::most; ++number)
      if (find_sequence_by_number(document.sequences(), number) == 0 && !name_of(number).empty())
        note(number, {job_.empty() ? fault::access_denied : forget_sequence(job_, number, state_), true});
    names_are_true_ = true;
  }

  // The saved drawing needs no files of an older state any more. Some of their programs stay as old ones.
  void end_keeping(const tnumbers& with_old_program) const {
    if (!names_are_true_) return;
    for (const int number : numbers_with_kept_files(job_))
      if (const auto n = static_cast<std::size_t>(number); !failed_[n])
        (with_old_program[n] ? retire_kept_files : drop_kept_files)(job_, number);
    drop_kept_index(job_);
  }

  int error = 0;
  tnumbers replaced_early;  // before the drawing was saved
  std::vector<tsequence_result> sequences;

 private:
  const std::string& name_of(int number) const { return names_[static_cast<std::size_t>(number - 1)]; }

  void update(tsequence& sequence) {
    const tmake_sequence make = sequence_writer(sequence.machine);
    if (!make) return;
    const int number = sequence.number;
    const tmade_sequence made = make(document_, sequence);
    note(number, update_files(document_, job_, sequence, made, state_));
    if (name_of(number) != sequence.name.view())
      note(number, {job_.empty() ? fault::access_denied : write_sequence_name(job_, number, sequence.name)});
    sequences.push_back(made.result);
  }

  void note(int number, tupdated updated) {
    if (updated.replaced && state_ == tstate::unsaved) replaced_early.set(static_cast<std::size_t>(number));
    if (updated.error == 0) return;
    failed_.set(static_cast<std::size_t>(number));
    if (error == 0) error = updated.error;
  }

  const tdocument& document_;
  const tpath job_;
  const tstate state_;
  std::vector<std::string> names_;
  bool names_are_true_ = false;
  tnumbers failed_;
};

// Whose programs the next save keeps as old ones, as if it had found the difference itself.
struct treplaced_early {
  tnumbers numbers;
};

bool is_copy(const tpath& document) {
  return same_name(document.extension(), ".kv~") || same_name(document.extension(), ".aut");
}

}  // namespace

bool has_true_file(tmain_window& main, int position) {
  const tdocument& document = main.drawing();
  const tsequence& sequence = sequence_at(document.sequences(), position);
  const tmake_sequence make = sequence_writer(sequence.machine);
  std::vector<telement> records;
  return !make ||
         tells(read_sequence_file(document.name(), sequence.number, records), records, make(document, sequence));
}

tsequence_result write_sequence_again(tmain_window& main, int position) {
  const tdocument& document = main.drawing();
  tsequence& sequence = sequence_at(document.sequences(), position);
  const tmake_sequence make = sequence_writer(sequence.machine);
  if (!make) return {};
  tmade_sequence made = make(document, sequence);
  const tpath job = document.job_path();
  if (job.empty()) return std::move(made.result);
  int failed = update_files(document, job, sequence, made, tstate::unsaved).error;
  if (failed == 0) failed = write_sequence_name(job, sequence.number, sequence.name);
  if (failed != 0) return {failed, "", std::move(made.result.warnings)};
  return std::move(made.result);
}

int write_sequences_again(tmain_window& main, const tsequence_positions& positions) {
  std::vector<tsequence_result> results;
  for (int position = 1; position <= count_sequences(main.drawing().sequences()); ++position)
    if (positions[position]) results.push_back(write_sequence_again(main, position));
  show_warnings_of(main, results);
  return name_machining(main, first_failed(results));
}

void show_results(tmain_window& main, const std::vector<tsequence_result>& results) {
  main.show_error(name_machining(main, first_failed(results)));
  show_warnings_of(main, results);
}

void sync_opened_job(tmain_window& main) {
  tdocument& document = main.drawing();
  drop_dead_steps(document);
  const bool copy = is_copy(document.name());
  // The programs beside a copy are its drawing's: saving the copy doesn't erase them.
  main.state<treplaced_early>().numbers = copy ? tnumbers().set() : tnumbers();
  if (document.job_path().empty() || copy) return;
  const tjob_update job(document);
  // After a crash.
  job.end_keeping(tnumbers().set());
  main.show_error(job.error);
  main.show_error(name_machining(main, first_failed(job.sequences)));
}

void sync_saved_job(tmain_window& main) {
  const tjob_update job(main.drawing());
  job.end_keeping(std::exchange(main.state<treplaced_early>(), {}).numbers);
  main.show_error(job.error);
}

bool sync_job_for_others(tmain_window& main) {
  if (!has_file(main)) return true;
  const tbusy_cursor busy(main.screen());
  const tjob_update job(main.drawing());
  main.state<treplaced_early>().numbers |= job.replaced_early;
  main.show_error(job.error);
  if (job.error != 0) return false;
  show_results(main, job.sequences);
  return true;
}

tpath unsaved_job(tmain_window& main) {
  const tdocument& document = main.drawing();
  return has_file(main) && document.any_modified() ? document.job_path() : tpath();
}

}  // namespace kv
