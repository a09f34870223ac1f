#pragma once
// Programs for a control that takes several in one file, each framed by its size and a checksum.
#include "post/lathe/lathe_run.hpp"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kv {

// "(INCR,-2,0,3)" in the name of an operation: it is cut 3 more times, each 2 mm further along the spindle.
struct trepetition {
  tpoint shift;
  int count = 0;
};
std::optional<trepetition> read_repetition(std::string_view operation);

// Both leave out line ends, and lines that begin with ":".
struct tprogram_sums {
  std::int64_t size = 0;
  std::uint16_t checksum = 17;
};
tprogram_sums program_sums(std::string_view lines);

inline constexpr int main_program_number = 90;
// The lines between ":P", number and size, and ":E" and the checksum. Refuses what these fields can't hold.
std::string framed_program(int number, std::string_view lines);

// With its option, it writes such a file: an operation that repeats is a sub-program in increments, behind the main
// one.
class tsub_program_lathe : public tlathe_run {
 public:
  tsub_program_lathe(tpost_job& job, const tlathe_table& table, int multiple_program);

 protected:
  bool in_sub_program() const { return sub_program_start_.has_value(); }
  bool has_cycle() const override;  // their values are no increments
  void post_program_end() override;

 private:
  void process() override;
  void post_write_axis(char axis, double value) override;
  void post_first_move(int offset) override;
  void post_operation_end() override;
  void post_calls(const trepetition& repetition);
  std::int64_t program_size() const override;

  const bool is_multiple_;
  std::string main_program_, sub_programs_;
  std::optional<std::size_t> sub_program_start_;  // it is written into the main one, and taken out at its end
  trepetition repetition_;
  int last_number_ = main_program_number;
  int start_offset_ = 0;
};

}  // namespace kv
