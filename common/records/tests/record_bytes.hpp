#pragma once
// Compares a view with its record written out byte by byte.
#include "common/records/telement.hpp"

#include <charconv>
#include <cstddef>
#include <gtest/gtest.h>
#include <initializer_list>
#include <string_view>

namespace kv {

struct trecord_bytes {
  std::size_t at;
  std::string_view hex;
};

inline telement record_of(std::initializer_list<trecord_bytes> parts) {
  telement e;
  for (auto [at, hex] : parts)
    for (std::size_t i = 0; i < hex.size(); i += 2)
      std::from_chars(hex.data() + i, hex.data() + i + 2, e.bytes.at(at + i / 2), 16);
  return e;
}

inline void expect_same_bytes(const telement& written, const telement& expected) {
  for (std::size_t i = 0; i < telement::size; ++i)
    EXPECT_EQ(int{written.bytes[i]}, int{expected.bytes[i]}) << "byte " << i;
}

// The view writes exactly these bytes, and finds every one of them again.
template <class View>
void expect_record(const View& view, std::initializer_list<trecord_bytes> parts) {
  telement expected = record_of(parts);
  expect_same_bytes(view.record(), expected);
  expect_same_bytes(View::from(expected).record(), expected);
}

template <class View>
struct tflag_byte {
  bool View::*flag;
  std::size_t at;
};

// Each flag changes its own byte and no other.
template <class View>
void expect_flags(std::initializer_list<tflag_byte<View>> flags) {
  for (auto [flag, at] : flags) {
    View view;
    telement expected = view.record();
    expected.bytes.at(at) = 1;
    view.*flag = true;
    expect_same_bytes(view.record(), expected);
  }
}

}  // namespace kv
