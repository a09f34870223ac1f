#pragma once
// What a wire-EDM program does with the offset registers of its control.
#include <array>
#include <cstddef>
#include <map>
#include <optional>
#include <vector>

namespace kv {

class toffset_registers {
 public:
  static constexpr int highest = 99;  // the lowest is 1

  // Whether what has been written so far gives the register another value, or none.
  bool differs(int number, double value) const { return at(number).value != value; }
  bool has_value(int number) const { return at(number).value.has_value(); }
  void set(int number, double value) { at(number).value = at(number).last_value = value; }
  // From here on the registers may take other values.
  void forget_values() {
    for (tregister& entry : registers_) entry.value.reset();
  }

  // The rest goes by the offsets as drawn, whatever sign or unit the control wants. A register stands for the one that
  // it was first switched on for, unless the program tells another.
  void switch_on(int number, double drawn) {  // 0 = none
    on_ = number;
    drawn_.try_emplace(number, drawn);
  }
  void tell(int number, double drawn) { drawn_[number] = drawn; }
  // Whether this register is on, and stands for another offset.
  bool misleads(int number, double drawn) const { return number != 0 && number == on_ && drawn_.at(number) != drawn; }

  void add_user(int number, int operation) {
    std::vector<int>& users = at(number).users;
    if (users.empty() || users.back() != operation) users.push_back(operation);
  }

  // For the report.
  std::optional<double> last_value(int number) const { return at(number).last_value; }
  const std::vector<int>& users(int number) const { return at(number).users; }

 private:
  struct tregister {
    std::optional<double> value, last_value;
    std::vector<int> users;  // operations, in their order
  };

  tregister& at(int number) { return registers_.at(static_cast<std::size_t>(number - 1)); }
  const tregister& at(int number) const { return registers_.at(static_cast<std::size_t>(number - 1)); }

  std::array<tregister, highest> registers_;
  std::map<int, double> drawn_;
  int on_ = 0;
};

}  // namespace kv
