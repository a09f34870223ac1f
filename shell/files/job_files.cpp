#include "shell/files/job_files.hpp"

#include "common/dialogs/ui.hpp"
#include "common/records/comparison.hpp"
#include "common/sequences/sequence_files.hpp"
#include "drawing/display/graphics_device.hpp"
#include "drawing/screen/screen_window.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/letters.hpp"
#include "shell/files/document_files.hpp"
#include "shell/window/sequence_writers.hpp"

#include <algorithm>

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

// --- comparing

// One that can't be made has no file.
bool has_true_file(const tpath& document, int number, const tmade_sequence& made) {
  if (made.result.error != 0) return !file_exists(find_path(seq_file_name(document, number)));
  return read_alike(made.records, read_sequence_file(document, number));
}

int replace_file(const tpath& job, int number, const tmade_sequence& made) {
  // First, since whoever finds the new sequence takes the program for its own.
  if (const int error = put_program_aside(job, number)) return error;
  const tsequence_result written = write_sequence_file(made, job, number);
  if (made.result.error == 0) return written.error;
  return file_exists(find_path(seq_file_name(job, number))) ? fault::access_denied : 0;
}

int forget_sequence(const tpath& job, int number) {
  if (const int error = put_program_aside(job, number)) return error;
  erase_sequence_files(job, number);
  return write_sequence_name(job, number, "");
}

// Replaces what differs, and keeps the first error of a file.
class tjob_update {
 public:
  explicit tjob_update(const tdocument& document) : document_(document), names_(read_sequence_names(document.name())) {
    for (const auto& sequence : document.sequences().sequences) update(*sequence);
    for (int number = 1; number <= tseq_list::most; ++number)
      if (find_sequence_by_number(document.sequences(), number) == 0 && !name_of(number).empty())
        change([&](const tpath& job) { return forget_sequence(job, number); });
  }

  int error = 0;
  std::vector<tsequence_result> sequences;

 private:
  const std::string& name_of(int number) const { return names_[static_cast<std::size_t>(number - 1)]; }

  void update(const tsequence& sequence) {
    const tmake_sequence make = sequence_writer(sequence.machine);
    if (!make) return;
    const int number = sequence.number;
    const tmade_sequence made = make(document_, sequence);
    if (!has_true_file(document_.name(), number, made))
      change([&](const tpath& job) { return replace_file(job, number, made); });
    if (name_of(number) != sequence.name.view())
      change([&](const tpath& job) { return write_sequence_name(job, number, sequence.name); });
    sequences.push_back(made.result);
  }

  template <class Change>
  void change(Change change_files) {
    const tpath job = document_.job_path();
    const int failed = job.empty() ? fault::access_denied : change_files(job);
    if (error == 0) error = failed;
  }

  const tdocument& document_;
  std::vector<std::string> names_;
};

bool is_copy(const tpath& document) {
  return same_name(document.extension(), ".kv~") || same_name(document.extension(), ".aut");
}

}  // namespace

tsequence_result write_sequence_again(tmain_window& main, int position) {
  const tdocument& document = main.drawing();
  const tsequence& sequence = sequence_at(document.sequences(), position);
  const tmake_sequence make = sequence_writer(sequence.machine);
  if (!make) return {};
  const tpath job = document.job_path();
  const int indexed = write_index_record_at(document.sequences(), job, position);
  tsequence_result written = write_sequence_file(make(document, sequence), job, sequence.number);
  if (indexed != 0) written = {indexed, "", std::move(written.warnings)};
  return written;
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
  if (document.job_path().empty() || is_copy(document.name())) return;
  const tjob_update job(document);
  main.show_error(job.error);
  main.show_error(name_machining(main, first_failed(job.sequences)));
}

void sync_saved_job(tmain_window& main) { main.show_error(tjob_update(main.drawing()).error); }

bool sync_job_for_others(tmain_window& main) {
  // A drawing without a file of its own has none beside it either.
  if (needs_name(main) && !main.drawing().read_only) return true;
  const tbusy_cursor busy(main.screen());
  const tjob_update job(main.drawing());
  main.show_error(job.error);
  if (job.error != 0) return false;
  show_results(main, job.sequences);
  return true;
}

}  // namespace kv
