#pragma once
// Keeps the sequence files beside the drawing true to its sequences. Those of a kind of machine without a writer
// (shell/window/sequence_writers.hpp) are left alone, and so are all while another program has the drawing open.
#include "cam/sequences/sequence_writer.hpp"
#include "common/sequences/sequence_list.hpp"
#include "shell/window/main_window.hpp"

#include <bitset>
#include <cstdint>
#include <unordered_set>
#include <vector>

namespace kv {

// --- at once, by a command that changes what a sequence machines
//
// What stood beside the saved drawing is kept, and comes back when a sequence is again what it was, or when the drawing
// is left without being saved (common/sequences/kept_files.hpp).

// By their places in the list, from 1, as sequences_using_object() answers them.
using tsequence_positions = std::bitset<tseq_list::most + 1>;

bool has_true_file(tmain_window&, int position);
// Brings the file of a sequence and its name in the index up to date. A program stays only where it still matches.
// The job is the drawing's job_path(), for which a command asks once.
tsequence_result write_sequence_again(tmain_window&, const tpath& job, int position);
// One that fails doesn't stop the others. The first message number, 0 = success; the next message that is shown names
// its machining. Warnings have been shown. Machinings that shall leave them do so before.
int write_sequences_again(tmain_window&, const tsequence_positions&,
                          const std::unordered_set<std::int32_t>& leaving = {});
// The first error, and each warning once with the machinings that it is about.
void show_results(tmain_window&, const std::vector<tsequence_result>&);

// --- later: the sequences are made from the drawing and compared with their files
//
// What a post-processor would read differently is replaced, with its name in the index. Once all tell the saved
// drawing, a program that fits no longer may stay as "part1.000.cn~". A file that can't be read is left alone. Each of
// these shows what goes wrong.

// Drops steps whose objects are gone. A backup and an autosave share the files with their drawing, and only look on.
void sync_opened_job(tmain_window&);
void sync_saved_job(tmain_window&);
// Before the simulation or another program reads the files. False while one can't be read or replaced: then nothing may
// start.
bool sync_job_for_others(tmain_window&);

// The drawing whose files may tell something else than it does as it was saved, for restore_saved_files(); else empty.
tpath unsaved_job(tmain_window&);

}  // namespace kv
