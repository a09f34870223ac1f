#pragma once
// Texts inside the system are bytes in Windows-1252. Only files of texts, paths shown to the operator and the
// toolkit speak UTF-8; they convert here.
#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace kv {

// What stands at bytes 80 to 9F; the five without a sign keep their value.
inline constexpr std::array<char16_t, 32> codepage_upper = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// The Windows-1252 byte of a code point, "?" where there is none.
constexpr char codepage_byte(char32_t code) {
  if (code < 0x80 || (code >= 0xA0 && code <= 0xFF)) return static_cast<char>(code);
  for (std::size_t i = 0; i < codepage_upper.size(); ++i)
    if (codepage_upper[i] == code) return static_cast<char>(0x80 + i);
  return '?';
}

// The code point of a Windows-1252 byte.
constexpr char32_t code_point(char text) {
  auto byte = static_cast<unsigned char>(text);
  return byte >= 0x80 && byte < 0xA0 ? codepage_upper[byte - 0x80u] : byte;
}

// The code point at `at`, which moves behind it; a damaged sequence gives U+FFFD and moves one byte.
constexpr char32_t next_code_point(std::string_view utf8, std::size_t& at) {
  auto byte = [&](std::size_t i) { return i < utf8.size() ? static_cast<unsigned char>(utf8[i]) : 0u; };
  unsigned first = byte(at);
  std::size_t more = first < 0x80                    ? 0
                     : first >= 0xF0 && first < 0xF5 ? 3
                     : first >= 0xE0 && first < 0xF0 ? 2
                     : first >= 0xC2 && first < 0xE0 ? 1
                                                     : 4;
  char32_t code = more == 0 ? first : more == 1 ? first & 0x1F : more == 2 ? first & 0x0F : first & 0x07;
  for (std::size_t i = 1; more < 4 && i <= more; ++i) {
    if ((byte(at + i) & 0xC0) != 0x80) more = 4;
    code = (code << 6) | (byte(at + i) & 0x3F);
  }
  at += more < 4 ? more + 1 : 1;
  return more < 4 ? code : 0xFFFD;
}

std::string from_utf8(std::string_view utf8);
std::string to_utf8(std::string_view text);

// "Construção"_t is the text in Windows-1252, made when the program is compiled.
template <std::size_t N>
struct tliteral {
  char bytes[N]{};
  std::size_t length = 0;
  consteval tliteral(const char (&utf8)[N]) {
    for (std::size_t at = 0; at + 1 < N;) bytes[length++] = codepage_byte(next_code_point({utf8, N - 1}, at));
  }
};

inline namespace literals {
template <tliteral text>
constexpr std::string_view operator""_t() {
  return {text.bytes, text.length};
}
}  // namespace literals

}  // namespace kv
