#pragma once
// Two versions of a sequence file, as its readers see them.
#include "common/records/telement.hpp"

#include <span>

namespace kv {

// Whether every post-processor and the simulation read the same in both. Marks, colours, stamps, boxes, bytes without
// meaning and a last digit that was rounded otherwise are no difference, nor are the sums that close an operation: they
// follow from its other records.
bool read_alike(std::span<const telement> a, std::span<const telement> b);

}  // namespace kv
