#pragma once
// A record of a fixed size that stands in files byte for byte as in memory. Every field is copied in and out by its
// byte offset, never pointed at.
#include <array>
#include <bit>
#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

namespace kv {

static_assert(std::endian::native == std::endian::little, "records are little-endian in files and in memory");

template <std::size_t record_size>
struct tbyte_record {
  static constexpr std::size_t size = record_size;
  std::array<unsigned char, size> bytes{};

  // The value that stands at a byte offset.
  template <class T>
  T get(std::size_t at) const {
    static_assert(std::is_trivially_copyable_v<T>);
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
  }
  template <class T>
  void put(std::size_t at, std::type_identity_t<T> value) {
    std::memcpy(bytes.data() + at, &value, sizeof value);
  }

  // A text with its length byte at `at` and room for `width` characters behind it; a wrong length byte reads only
  // what fits, a longer text is cut.
  std::string text(std::size_t at, std::size_t width) const {
    std::size_t length = bytes[at] < width ? bytes[at] : width;
    return {reinterpret_cast<const char*>(bytes.data()) + at + 1, length};
  }
  void put_text(std::size_t at, std::size_t width, std::string_view value) {
    value = value.substr(0, width);
    std::memset(bytes.data() + at, 0, width + 1);
    bytes[at] = static_cast<unsigned char>(value.size());
    if (!value.empty()) std::memcpy(bytes.data() + at + 1, value.data(), value.size());
  }

  friend bool operator==(const tbyte_record&, const tbyte_record&) = default;
};

}  // namespace kv
