#pragma once
// Moves a path to the side, move by move, for controls that have no compensation of their own.
#include "common/records/telement.hpp"

#include <optional>
#include <string>

namespace kv {

struct toffset_move {
  telement move;                  // cut where it meets its neighbours in inner corners
  std::optional<telement> joint;  // the arc round an outer corner behind it; its ends can lie too near to be written
};

class tpath_offset {
 public:
  // A line or an arc, moved by the distance to the side of its compensation. `behind` is the move that goes on from its
  // end, or any other record. A line without compensation leads to where a compensated move behind it starts.
  // Refuses a corner that has no room for the distance, and tells it in `place`.
  toffset_move offset(const telement& move, const telement& behind, double distance, std::string& place);

 private:
  std::optional<tpoint> crossing_;  // at which the next move starts
};

}  // namespace kv
