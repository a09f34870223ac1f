#pragma once
// The texts inside fixed records: a field of a known width that a file can't make longer than it is.
#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <string_view>

namespace kv {

enum class ttext_form : bool { length_first, zero_last };

// At most `width` characters, kept with their length byte in front or with a zero behind them. A longer text is cut.
template <std::size_t width, ttext_form form = ttext_form::length_first>
class tshort_text {
  static_assert(width < 256);
  static constexpr bool length_first = form == ttext_form::length_first;

 public:
  constexpr tshort_text() = default;
  template <std::convertible_to<std::string_view> Text>
  constexpr tshort_text(const Text& text) {
    std::string_view kept = std::string_view(text).substr(0, width);
    std::copy(kept.begin(), kept.end(), bytes_.begin() + length_first);
    if (length_first) bytes_[0] = static_cast<char>(kept.size());
  }

  constexpr std::string_view view() const {
    if (length_first) return {bytes_.data() + 1, std::min<std::size_t>(static_cast<unsigned char>(bytes_[0]), width)};
    return {bytes_.begin(), std::find(bytes_.begin(), bytes_.begin() + width, '\0')};
  }
  constexpr operator std::string_view() const { return view(); }
  template <std::convertible_to<std::string_view> Text>
  friend constexpr bool operator==(const tshort_text& a, const Text& b) {
    return a.view() == std::string_view(b);
  }

 private:
  std::array<char, width + 1> bytes_{};
};

template <std::size_t width>
using tzero_text = tshort_text<width, ttext_form::zero_last>;

}  // namespace kv
