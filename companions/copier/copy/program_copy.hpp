#pragma once
// The copy of a CNC program for a machine, line by line. For one that takes scripts, "@SCRIPT" and "@ISO" lines split
// it: PART.sbl is the script, PART0.iso, PART1.iso ... are the sections that it calls, and PART.sbr lists those.
#include "companions/copier/copy/machines.hpp"
#include "platform/files/path.hpp"

#include <cstdint>
#include <functional>
#include <string>

namespace kv {

// The main file of a copy under an output name. A message number: 256 without folder or name, 464 for a name that is
// too long for scripts.
int copy_target(const tcopier_machine& machine, const tpath& folder, const std::string& output_name, tpath& target);

// No file appears or changes until all are whole. A message number; `progress` is told the bytes so far.
int copy_program(const tcopier_machine& machine, const tpath& source, const tpath& target,
                 const std::function<void(std::int64_t)>& progress);

}  // namespace kv
