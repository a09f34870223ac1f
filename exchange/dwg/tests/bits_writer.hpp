#pragma once
// Writes the numbers, texts and handles of a stream of bits.
#include "drawing/curves/spline.hpp"
#include "exchange/dwg/tests/containers_writer.hpp"
#include "platform/base/codepage.hpp"

#include <bit>

namespace kv::dwg_test {

class tbit_writer {
 public:
  using self = tbit_writer&;

  explicit tbit_writer(tversion version) : version_(version) {}

  std::size_t size() const { return size_; }
  const std::string& written() const { return bytes_; }

  self bits(std::uint64_t value, int count = 1) {
    for (; count-- > 0; ++size_) {
      if (size_ % 8 == 0) bytes_ += '\0';
      bytes_.back() |= static_cast<char>((value >> count & 1) << (7 - size_ % 8));
    }
    return *this;
  }
  self bytes(std::string_view all) {
    for (const char byte : all) bits(static_cast<unsigned char>(byte), 8);
    return *this;
  }
  self append(const tbit_writer& other) {
    for (std::size_t i = 0; i < other.size_; ++i) bits(other.bytes_[i / 8] >> (7 - i % 8) & 1);
    return *this;
  }
  self raw_reals(std::initializer_list<double> values) {
    for (const double value : values) bytes(numbers<double>(value));
    return *this;
  }

  self shorts(std::initializer_list<std::int64_t> values) { return shortened<std::uint16_t>(values); }
  self longs(std::initializer_list<std::int64_t> values) { return shortened<std::uint32_t>(values); }
  self reals(std::initializer_list<double> values) {
    for (const double value : values) value == 0 ? bits(2, 2) : value == 1 ? bits(1, 2) : bits(0, 2).raw_reals({value});
    return *this;
  }
  self point(const tpoint3& p) { return reals({p.x, p.y, p.z}); }
  // Shorts, longs or reals that are 0.
  self noughts(int count) {
    while (count-- > 0) bits(2, 2);
    return *this;
  }
  self real_near(double value, double usual) {
    const auto differing = std::bit_cast<std::uint64_t>(value) ^ std::bit_cast<std::uint64_t>(usual);
    const std::string own = numbers<double>(value);
    if (differing == 0) return bits(0, 2);
    if (differing >> 32 == 0) return bits(1, 2).bytes(own.substr(0, 4));
    return differing >> 48 == 0 ? bits(2, 2).bytes(own.substr(4, 2) + own.substr(0, 4)) : bits(3, 2).bytes(own);
  }
  self thickness() { return version_ < r2000 ? reals({7}) : bits(0).reals({7}); }
  self normal(const tpoint3& n) {
    return version_ < r2000 ? point(n) : n == tpoint3{0, 0, 1} ? bits(1) : bits(0).point(n);
  }
  self handle(std::uint64_t value, std::uint64_t own = 0) {
    if (own != 0 && (value == own + 1 || value == own - 1)) return bits(value > own ? 0x60 : 0x80, 8);
    if (own != 0 && value % 2 == 1)
      return value > own ? bits(0xA3, 8).bits(value - own, 24) : bits(0xC3, 8).bits(own - value, 24);
    return bits(0x53, 8).bits(value, 24);
  }

  self text(std::string_view letters) {
    if (version_ < r2007) return shorts({std::ssize(letters) + 1}).bytes(letters).bits(0, 8);
    texts_.emplace_back(letters);
    return *this;
  }
  // From 2007 on the texts follow the other fields.
  self end_fields() {
    if (version_ < r2007) return *this;
    if (texts_.empty()) return bits(0);
    const std::size_t start = size_;
    for (const std::string& letters : texts_) {
      shorts({std::ssize(letters)});
      for (const char letter : letters) bytes(numbers<std::uint16_t>(code_point(letter)));
    }
    const std::size_t count = size_ - start;
    if (count >= 0x8000) return bytes(numbers<std::uint16_t>(count >> 15, count | 0x8000)).bits(1);
    return bytes(numbers<std::uint16_t>(count)).bits(1);
  }

 private:
  template <class T>
  self shortened(std::initializer_list<std::int64_t> values) {
    for (const std::int64_t value : values) {
      if (value == 0) bits(2, 2);
      else if (value == 256 && sizeof(T) == 2) bits(3, 2);
      else if (value > 0 && value < 256) bits(1, 2).bits(value, 8);
      else bits(0, 2).bytes(numbers<T>(value));
    }
    return *this;
  }

  tversion version_;
  std::string bytes_;
  std::size_t size_ = 0;
  std::vector<std::string> texts_;
};

}  // namespace kv::dwg_test
