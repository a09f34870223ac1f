#pragma once
// Sorts the operations of a sequence by their technology, for a control that keeps a table of offsets for each.
#include "common/records/wire_edm.hpp"
#include "post/engine/sequence_reader.hpp"

#include <array>
#include <map>
#include <string>
#include <vector>

namespace kv {

struct tslot_technology {
  std::string name;
  int passes = 0;
  double thickness = 0;
  std::array<float, twire_pass::most_passes + 1> offsets{};  // by the number of the pass; the first one is 0
  // By their own registers, each as it is called first.
  std::map<int, float> pass_registers, wall_registers;

  // What the table holds: the registers count the passes, unless a pass or a wall calls another one.
  std::map<int, float> table() const;
};

class ttechnology_slots {
 public:
  void collect(tsequence_reader& sequence);  // from where it stands to its end

  const std::vector<tslot_technology>& slots() const { return slots_; }
  // From 1; 0 for an operation whose technology found no room.
  int slot_of(const std::string& operation) const;

 private:
  int slot_for(const tslot_technology& technology);

  std::vector<tslot_technology> slots_;
  std::map<std::string, int> operations_;
};

// In millimetres, of a name such as "TAPERF 5"; 0 for any other.
double wear_taper(std::string_view technology_name);

}  // namespace kv
