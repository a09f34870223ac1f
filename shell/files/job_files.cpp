#include "shell/files/job_files.hpp"

#include "common/dialogs/ui.hpp"
#include "common/sequences/sequence_files.hpp"
#include "drawing/display/graphics_device.hpp"
#include "shell/window/sequence_writers.hpp"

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

bool is_in_index(const tpath& document, const tsequence& sequence) {
  return read_sequence_name(document, sequence.number) == sequence.name.view();
}

// One that another program holds is there, whatever it has.
bool has_file(const tpath& document, int number) {
  if (tfile().open(find_path(seq_file_name(document, number)), topen::read) == fault::access_denied) return true;
  return read_seq_header(document, number) != maq_nula;
}

tsequence_result write_file(tmain_window& main, int position) {
  const tdocument& document = main.drawing();
  const tsequence& sequence = sequence_at(document.sequences(), position);
  const tmake_sequence make = sequence_writer(sequence.machine);
  if (!make) return {};
  return write_sequence_file(make(document, sequence), document.name(), sequence.number);
}

using twrite_sequence = tsequence_result (*)(tmain_window&, int position);

int write_each(tmain_window& main, const tsequence_positions& positions, twrite_sequence write) {
  tsequence_result first;
  for (int position = 1; position <= count_sequences(main.drawing().sequences()); ++position) {
    if (!positions[position]) continue;
    const tsequence_result written = write(main, position);
    if (first.error == 0) first = written;
  }
  if (first.error != 0) main.ui().errors.set_error_text(first.object_name);
  return first.error;
}

}  // namespace

tsequence_result write_sequence_again(tmain_window& main, int position) {
  const tdocument& document = main.drawing();
  const tsequence& sequence = sequence_at(document.sequences(), position);
  if (!sequence_writer(sequence.machine)) return {};
  const int indexed = is_in_index(document.name(), sequence)
                          ? 0
                          : write_index_record_at(document.sequences(), document.name(), position);
  erase_sequence_files(document.name(), sequence.number);
  const tsequence_result written = write_file(main, position);
  return indexed != 0 ? tsequence_result{indexed, "", {}} : written;
}

int write_sequences_again(tmain_window& main, const tsequence_positions& positions) {
  return write_each(main, positions, write_sequence_again);
}

int write_unlisted_sequences(tmain_window& main, const tsequence_positions& positions) {
  return write_each(main, positions, write_file);
}

int sync_job_files(tmain_window& main, tjob_files to_write) {
  tdocument& document = main.drawing();
  const tseq_list& list = document.sequences();
  const tpath name = document.name();
  drop_dead_steps(document);

  tsequence_positions stale;
  for (int position = 1; position <= count_sequences(list); ++position) {
    const tsequence& sequence = sequence_at(list, position);
    stale[position] = to_write == tjob_files::all || !is_in_index(name, sequence) || !has_file(name, sequence.number);
  }
  const int error = write_sequences_again(main, stale);

  for (int number = 1; number <= tseq_list::most; ++number)
    if (find_sequence_by_number(list, number) == 0 && !read_sequence_name(name, number).empty())
      blank_index_record(name, number);
  return error;
}

}  // namespace kv
