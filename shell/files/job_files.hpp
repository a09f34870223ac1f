#pragma once
// Keeps the sequence files beside the drawing true to its sequences. Those of a kind of machine without a writer
// (shell/window/sequence_writers.hpp) are left alone, and so are all while another program has the drawing open.
#include "cam/sequences/sequence_writer.hpp"
#include "common/sequences/sequence_list.hpp"
#include "shell/window/main_window.hpp"

#include <bitset>
#include <vector>

namespace kv {

// --- at once, by a command that changes what a sequence machines

// By their places in the list, from 1, as sequences_using_object() answers them.
using tsequence_positions = std::bitset<tseq_list::most + 1>;

// Enters the name of a sequence into the index and writes its file anew; its program and report, which no longer match,
// are erased.
tsequence_result write_sequence_again(tmain_window&, int position);
// One that fails doesn't stop the others. The first message number, 0 = success; the next message that is shown names
// its machining. Warnings have been shown.
int write_sequences_again(tmain_window&, const tsequence_positions&);
// The first error, and each warning once with the machinings that it is about.
void show_results(tmain_window&, const std::vector<tsequence_result>&);

// --- later: the sequences are made from the drawing and compared with their files
//
// What a post-processor would read differently is replaced, with its name in the index. The program that was made of it
// stays as "part1.000.cn~". Each of these shows what goes wrong.

// Drops steps whose objects are gone. A backup and an autosave share the files with their drawing, and only look on.
void sync_opened_job(tmain_window&);
void sync_saved_job(tmain_window&);
// Before the simulation or another program reads the files. False while an old one can't be replaced: then nothing may
// start.
bool sync_job_for_others(tmain_window&);

}  // namespace kv
