#pragma once
#include "common/records/telement.hpp"

#include <initializer_list>
#include <utility>

namespace kv {

// A record worked out by hand, byte by byte.
struct traw : telement {
  explicit traw(std::uint8_t kind) { bytes[0] = kind; }
  template <class T>
  traw& at(std::size_t place, std::initializer_list<T> values) {
    for (const T value : values) put<T>(std::exchange(place, place + sizeof value), value);
    return *this;
  }
  traw& b(std::size_t place, std::initializer_list<std::uint8_t> values) { return at(place, values); }
  traw& w(std::size_t place, std::int16_t value) { return at(place, {value}); }
  traw& f(std::size_t place, std::initializer_list<float> values) { return at(place, values); }
  traw& d(std::size_t place, std::initializer_list<double> values) { return at(place, values); }
  traw& s(std::size_t place, std::string_view text) { return put_text(place, text.size(), text), *this; }
};

}  // namespace kv
