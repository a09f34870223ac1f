#include "post/mill/block_repeats/cycle_table.hpp"

#include "platform/base/faults.hpp"
#include "post/engine/post_error.hpp"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

bool are_equal(const tcycle_entry& a, const tcycle_entry& b) {
  auto near = [](double x, double y) { return std::fabs(x - y) < 0.0005; };
  return a.cycle == b.cycle && near(a.top, b.top) && near(a.bottom, b.bottom) && near(a.retract, b.retract) &&
         near(a.peck, b.peck) && near(a.dwell, b.dwell) && near(a.speed * a.feed, b.speed * b.feed) &&
         a.full_retract == b.full_retract && a.feed_down == b.feed_down && a.feed_up == b.feed_up;
}

}  // namespace

int tcycle_table::cycle_table_add(const tcycle_entry& entry) {
  constexpr int most_cycles = 999;
  auto found = std::ranges::find_if(entries_, [&](const tcycle_entry& other) { return are_equal(entry, other); });
  int number = static_cast<int>(found - entries_.begin()) + 1;
  if (number > most_cycles) refuse(fault::no_memory);
  if (found == entries_.end()) entries_.push_back(entry);
  return number;
}

}  // namespace kv
