#pragma once
// The records of one machining in a sequence file, still in the coordinates of the drawing.
#include "common/records/milling.hpp"
#include "drawing/document/object.hpp"

#include <array>
#include <optional>
#include <vector>

namespace kv {

// Within a sequence a tool number stands for one tool.
class ttool_table {
 public:
  // 0; 256 for a number outside 1 to 99, 452 for another shape than before, 457 for another compensation value.
  int use(const tmilling_tool& tool, std::optional<float> compensation = {});
  // Whether the first tool in use with this number goes by the same name.
  bool knows(const tmilling_tool& tool) const;

 private:
  struct tentry {
    std::optional<tmilling_tool> first;
    std::optional<float> compensation;
  };
  std::array<tentry, 99> entries_;
};

// Name, heights, tool, moves and summary of a path; name, and tool, holes and summary for each step of a fixed cycle.
// Answers the error.
int operation_records(const tdrawing_object& machining, ttool_table& tools, std::vector<telement>& records);

}  // namespace kv
