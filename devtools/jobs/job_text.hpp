#pragma once
// Sequence files from texts that people write: one record a line, its kind and then its fields. Lengths are
// millimetres, angles degrees; a field that isn't named is 0, and \n in a text ends a line. The jobs in
// samples/ show the records of each machine kind and tell their fields.
#include "common/records/telement.hpp"
#include "platform/files/path.hpp"

#include <stdexcept>
#include <string_view>
#include <vector>

namespace kv {

// Tells the line and what is wrong with it.
struct tjob_error : std::runtime_error {
  using std::runtime_error::runtime_error;
};

std::vector<telement> read_job(std::string_view utf8);

// A sequence file. A message number.
int write_records(const std::vector<telement>& records, const tpath& path);
// Puts the job beside a document as its sequence of a number, with its name in the index. A message number.
int write_job(const std::vector<telement>& records, const tpath& document, int number);

}  // namespace kv
