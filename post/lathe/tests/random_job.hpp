#pragma once
// Random sequences for lathes: turning with and without compensation, grooves that end on the other edge, threads and
// holes; between them stops, and other ways to and from the work.
#include "common/records/lathe.hpp"

#include <random>
#include <vector>

namespace kv {

inline constexpr tpoint change_point{150, 100};

class trandom_job {
 public:
  explicit trandom_job(unsigned seed) : random_(seed) {}

  int pick(int low, int high) { return low + static_cast<int>(random_() % static_cast<unsigned>(high - low + 1)); }
  bool maybe(int one_in) { return pick(1, one_in) == 1; }

  std::vector<telement> make();

 private:
  void add_way(int straight);
  void add_operation(int number);
  telement thread_or_hole(const tlathe_tool& tool);
  void add_path(const tlathe_tool& tool);
  void add_line(tipo_compen side, int offset, float feed = 0);
  void add_arc(tipo_compen side, int offset);
  void add(telement move, tipo_compen side, int offset, float feed);

  std::mt19937 random_;
  std::vector<telement> records_;
  tpoint place_;
};

}  // namespace kv
