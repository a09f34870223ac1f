#pragma once
// A stream of bits, in which most numbers are as short as their value allows.
#include "drawing/curves/spline.hpp"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kv::dwg {

// The number by which objects know each other; 0 is none.
using thandle = std::uint64_t;

// Like tbyte_reader: what is not there reads as 0, and so does everything after it. Positions count bits.
class tbits {
 public:
  tbits() = default;
  explicit tbits(std::string_view bytes) : bytes_(bytes), end_(8 * bytes.size()) {}

  bool failed() const { return failed_; }
  void fail() { failed_ = true; }
  std::uint64_t position() const { return position_; }
  std::uint64_t end() const { return end_; }
  std::uint64_t left() const { return failed_ ? 0 : end_ - position_; }
  // A stream of its own, with the same positions; it has failed if it doesn't lie within this one.
  tbits part(std::uint64_t from, std::uint64_t to) const;
  // Whether so many things of at least so many bits are left; if not, the stream has failed.
  bool holds(std::uint64_t count, unsigned bits_each);

  // As they stand.
  unsigned bits(unsigned count);  // up to 8
  bool bit() { return bits(1) != 0; }
  std::uint8_t byte() { return static_cast<std::uint8_t>(bits(8)); }
  std::uint16_t raw_short() { return static_cast<std::uint16_t>(raw(2)); }
  std::uint32_t raw_long() { return static_cast<std::uint32_t>(raw(4)); }
  double raw_real();
  tpoint raw_point() { return {raw_real(), raw_real()}; }
  std::string bytes(std::uint64_t count);

  // Shortened.
  std::uint16_t short_number();
  std::uint32_t long_number();
  std::uint64_t longest_number();
  double real();
  double real_near(double usual);
  tpoint3 point() { return {real(), real(), real()}; }
  // It may be told from the handle of the object in which it stands.
  thandle handle(thandle own = 0);

  void skip_bits(std::uint64_t count);
  void skip_bytes(std::uint64_t count);
  void skip_shorts(int count);
  void skip_longs(int count);
  void skip_reals(int count);

 private:
  std::uint64_t raw(unsigned count);

  std::string_view bytes_;
  std::uint64_t position_ = 0, end_ = 0;
  bool failed_ = false;
};

// From 2007 on a stream keeps its texts at its end, in the order in which they are needed. This takes them off it. None
// for a stream without texts, where each of them is empty.
std::optional<tbits> split_off_texts(tbits& stream);

}  // namespace kv::dwg
