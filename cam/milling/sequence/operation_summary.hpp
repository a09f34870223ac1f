#pragma once
// Sums up where an operation goes, how far, and how long it takes. What has no feed takes no time.
#include "common/records/milling.hpp"

#include <optional>

namespace kv {

class toperation_summary {
 public:
  // Any record of a path, which is cut so many times.
  void add_move(const telement& move, double passes, float plunge_feed);
  void add_hole(const telement& circle, const tcycle_step& step);
  void reach(double top, double bottom);
  // The closing record. The next summary begins empty, but with the tool at the last hole.
  telement take();

 private:
  toperation_end summary_;
  double time_ = 0, length_ = 0;
  std::optional<tpoint> last_hole_;
};

}  // namespace kv
