#pragma once
// No control wraps an arc round a cylinder: there it becomes straight moves.
#include "common/records/telement.hpp"

namespace kv {

// The line between two angles of an arc, with its feed and compensation.
telement chord_of(const telement& arc_record, double from, double to);

// A move as it is seen from above, as a line or an arc; its heights stay in the record.
telement in_plane(telement record);

}  // namespace kv
