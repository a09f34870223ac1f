#pragma once
// The bytes of a file from outside, which may be anything: nothing is read beyond their end.
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <type_traits>

namespace kv {

// Reads one thing after the other, from bytes that stay the caller's. What is not there reads as 0 or as empty, and so
// does everything after it; a whole record is read first, and failed() is asked once.
class tbyte_reader {
 public:
  explicit tbyte_reader(std::string_view bytes = {}, std::uint64_t position = 0) : bytes_(bytes) { seek(position); }

  bool failed() const { return failed_; }
  void fail() { failed_ = true; }  // for what the caller finds wrong
  std::size_t position() const { return position_; }
  std::size_t left() const { return failed_ ? 0 : bytes_.size() - position_; }

  // The end itself is a position.
  tbyte_reader& seek(std::uint64_t position) {
    if (position <= bytes_.size()) position_ = position;
    else fail();
    return *this;
  }
  void skip(std::uint64_t count) { take(count); }

  std::string_view take(std::uint64_t count) {
    if (!holds(count)) return {};
    position_ += count;
    return bytes_.substr(position_ - count, count);
  }

  // Whether so many things of a size are left; if not, the reader has failed. Asked before memory is taken for them.
  bool holds(std::uint64_t count, std::size_t bytes_each = 1) {
    if (count > left() / bytes_each) fail();
    return !failed_;
  }

  // A whole or real number, low byte first.
  template <class T>
  T read() {
    static_assert(std::is_arithmetic_v<T> && std::endian::native == std::endian::little);
    T number{};
    if (const std::string_view bytes = take(sizeof number); !failed_) std::memcpy(&number, bytes.data(), sizeof number);
    return number;
  }
  template <class T>
  T read_at(std::uint64_t position) {
    return seek(position).template read<T>();
  }

 private:
  std::string_view bytes_;
  std::size_t position_ = 0;
  bool failed_ = false;
};

}  // namespace kv
