#include "exchange/cnc/plain_blocks.hpp"

#include "common/text/format.hpp"
#include "exchange/cnc/iso_words.hpp"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

namespace kv {

namespace {

// "IX" and "-5"; blanks may stand between the two, and behind the sign.
struct tword {
  std::string_view letters;
  std::string number;
};

std::vector<tword> words_of(std::string_view text) {
  auto is_letter = [](char c) { return c >= 'A' && c <= 'Z'; };
  std::vector<tword> words;
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t start = at;
    while (at < text.size() && is_letter(text[at])) ++at;
    tword word{text.substr(start, at - start), {}};
    for (; at < text.size() && !is_letter(text[at]); ++at)
      if (text[at] != ' ' && text[at] != '\t') word.number += text[at] == ',' ? '.' : text[at];
    if (!word.letters.empty()) words.push_back(std::move(word));
    else if (word.number.find_first_not_of("0123456789") != word.number.npos) return {};  // no block number
  }
  return words;
}

bool is_axis(std::string_view letters) {
  if (letters.starts_with('I')) letters.remove_prefix(1);
  return letters == "X" || letters == "Y" || letters == "Z";
}

struct tplain_block {
  std::string_view keyword;
  tcnc_place place;
  std::optional<double> radius;
  bool counter_clockwise = false, rapid = false;
  bool helical = false, unread = false, leaves_work = false;
};

// Takes it from the first word. Empty for a block that is no move and no centre.
std::string_view take_keyword(tword& first) {
  if (is_axis(first.letters)) return "L";
  for (std::string_view keyword : {"L", "CC", "CR", "CT", "C"}) {
    if (!first.letters.starts_with(keyword)) continue;
    first.letters.remove_prefix(keyword.size());
    return first.letters.empty() || is_axis(first.letters) ? keyword : "";
  }
  return "";
}

bool is_one_of(std::string_view letters, std::initializer_list<std::string_view> names) {
  return std::ranges::find(names, letters) != names.end();
}

// Roundings, approaches and polar ways, and a program in inches. A polar circle that moves along an axis is a helix.
bool says_more(const std::vector<tword>& words) {
  const std::string_view first = words.front().letters;
  if (first == "CP") return std::ranges::none_of(words, [](const tword& word) { return is_axis(word.letters); });
  return is_one_of(first, {"RND", "CHF", "APPR", "DEP", "LP"}) || (first == "BEGIN" && words.back().letters == "INCH");
}

tplain_block block_of(std::vector<tword> words, const tcnc_format& format) {
  if (words.empty()) return {};
  const bool unread = says_more(words);
  tplain_block block{.keyword = take_keyword(words.front()), .unread = unread};
  block.unread |= block.keyword == "CT";
  for (const auto& [letters, number] : words) {
    const auto value = cnc_coordinate(number, format);
    if (is_one_of(letters, {"X", "IX", "Y", "IY"})) {
      if (value) (letters.ends_with('X') ? block.place.x : block.place.y).emplace(*value, letters.starts_with('I'));
      else block.unread |= !block.keyword.empty();
    }
    if (is_one_of(letters, {"PR", "IPR", "PA", "IPA"})) block.unread |= !block.keyword.empty();
    block.helical |= is_one_of(letters, {"Z", "IZ"});
    if (letters == "R" && value.value_or(0) != 0) block.radius = value;  // R0 is no compensation
    if (letters == "DR") block.counter_clockwise = number.starts_with('+');
    if (letters == "FMAX" || letters == "MAX") block.rapid = true;
    if (letters == "M") block.leaves_work |= is_one_of(number, {"2", "02", "30", "6", "06"});
  }
  return block;
}

}  // namespace

void tplain_blocks::read_line(int number, std::string_view line) {
  if (!read(line)) lost_.add(number, line);
}

// False when the drawing lacks something of the line.
bool tplain_blocks::read(std::string_view line) {
  using enum tcnc_motion;
  const std::string text = upper_str(line.substr(0, line.find(';')));
  const tplain_block said = block_of(words_of(text), format_);
  const tcnc_place centre = std::exchange(centre_, {});
  const bool drawn = !said.unread || said.leaves_work;
  if (said.keyword.empty()) return drawn;
  if (said.keyword == "CC") {
    constexpr tcnc_coordinate here{0, true};
    centre_ = {said.place.x.value_or(here), said.place.y.value_or(here)};
    return drawn;
  }

  tcnc_block block{.motion = linear,
                   .target = said.place,
                   .helical = said.helical,
                   .unread = said.unread,
                   .leaves_work = said.leaves_work};
  if (said.keyword == "C" || said.keyword == "CR")
    block.motion = said.counter_clockwise ? counter_clockwise : clockwise;
  if (said.keyword == "C") block.centre = centre;
  if (said.keyword == "CR") block.radius = said.radius;
  if (said.rapid && !moves_.with_rapids()) block.motion = rapid;
  return moves_.follow(block);
}

}  // namespace kv
