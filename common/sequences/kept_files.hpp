#pragma once
// While a drawing has changes that aren't saved, the files of its sequences tell those, so that they can be posted.
// What stood there before is kept beside them until the drawing is saved or left: "part1.002.seq", ".cnc" and ".rel" as
// "part1.002.s0~", ".c0~" and ".r0~", and "part1.ind" as "part1.i0~". A program that was made of an unsaved change and
// doesn't fit the next one is kept, too, with its sequence: ".s1~", ".c1~" and ".r1~".
//
// Nothing is done for an empty path; see tdocument::job_path(). Every call answers a message number, 0 = success.
#include "common/records/telement.hpp"
#include "platform/base/path.hpp"

#include <vector>

namespace kv {

enum class tkept { as_saved, as_posted };

// Before an unsaved change: the sequence has no files afterwards. After an error they all stand as they were.
int keep_files(const tpath& document, int number);
// The same, and takes its name out of the index. One that has neither files nor a name stays so.
int withdraw_sequence(const tpath& document, int number);

// What is kept of a sequence. Its records are read as by read_sequence_file(): 2 when it had no file.
std::vector<tkept> kept_of(const tpath& document, int number);
int read_kept_sequence(const tpath& document, int number, tkept, std::vector<telement>& records);
// In the place of the files that the sequence has now.
int take_back(const tpath& document, int number, tkept);

// When the drawing is left without being saved: all files are as they were before its first unsaved change.
int restore_saved_files(const tpath& document);

// --- once the files are true to the saved drawing

std::vector<int> numbers_with_kept_files(const tpath& document);
int drop_kept_files(const tpath& document, int number);
// The same, but the newest program stays as the old one, "part1.002.cn~".
int retire_kept_files(const tpath& document, int number);
int drop_kept_index(const tpath& document);

}  // namespace kv
