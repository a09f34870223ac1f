#include "exchange/cnc/plain_blocks.hpp"

#include "common/text/format.hpp"
#include "exchange/cnc/iso_blocks.hpp"

#include <algorithm>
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

tplain_block block_of(std::vector<tword> words, const tcnc_format& format) {
  if (words.empty()) return {};
  tplain_block block{take_keyword(words.front())};
  for (const auto& [letters, number] : words) {
    std::string_view text = number;
    const tcnc_coordinate coordinate{take_cnc_coordinate(text, format), letters.starts_with('I')};
    if (letters == "X" || letters == "IX") block.place.x = coordinate;
    if (letters == "Y" || letters == "IY") block.place.y = coordinate;
    if (letters == "R" && coordinate.value != 0) block.radius = coordinate.value;  // R0 is no compensation
    if (letters == "DR") block.counter_clockwise = number.starts_with('+');
    if (letters == "FMAX" || letters == "MAX") block.rapid = true;
  }
  return block;
}

}  // namespace

void tplain_blocks::read_line(std::string_view line) {
  using enum tcnc_motion;
  const std::string text = upper_str(line.substr(0, line.find(';')));
  const tplain_block said = block_of(words_of(text), format_);
  const tcnc_place centre = std::exchange(centre_, {});
  if (said.keyword.empty()) return;
  if (said.keyword == "CC") {
    constexpr tcnc_coordinate here{0, true};
    centre_ = {said.place.x.value_or(here), said.place.y.value_or(here)};
    return;
  }

  tcnc_block block{.motion = linear, .target = said.place};
  if (said.keyword == "C" || said.keyword == "CR")
    block.motion = said.counter_clockwise ? counter_clockwise : clockwise;
  if (said.keyword == "C") block.centre = centre;
  if (said.keyword == "CR") block.radius = said.radius;
  if (said.rapid && !moves_.with_rapids()) block.motion = rapid;
  moves_.follow(block);
}

}  // namespace kv
