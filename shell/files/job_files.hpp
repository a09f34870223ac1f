#pragma once
// Keeps the sequence files beside the drawing true to its sequences. Those of a kind of machine without a writer
// (shell/window/sequence_writers.hpp) are left alone.
#include "cam/sequences/sequence_writer.hpp"
#include "common/sequences/sequence_list.hpp"
#include "shell/window/main_window.hpp"

#include <bitset>

namespace kv {

// By their places in the list, from 1, as sequences_using_object() answers them.
using tsequence_positions = std::bitset<tseq_list::most + 1>;

// Enters the name of a sequence into the index and writes its file anew; its program and report, which no longer match,
// are erased.
tsequence_result write_sequence_again(tmain_window&, int position);
// One that fails doesn't stop the others. The first message number, 0 = success; the next message that is shown names
// its machining.
int write_sequences_again(tmain_window&, const tsequence_positions&);
// The same for those that remove_object_from_sequences() has changed: their names stay out of the index.
int write_unlisted_sequences(tmain_window&, const tsequence_positions&);

enum class tjob_files { missing, all };
// After the drawing was opened or got a new name: drops steps whose objects are gone, writes sequence files, and takes
// sequences that are gone out of the index. The first message number.
int sync_job_files(tmain_window&, tjob_files to_write);

}  // namespace kv
