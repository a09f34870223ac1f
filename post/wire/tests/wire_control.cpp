#include "post/wire/tests/wire_control.hpp"

#include "common/geometry/elements.hpp"
#include "post/tests/support/followed_path.hpp"
#include "post/wire/tests/wire_languages.hpp"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

const std::map<std::string_view, twire_dialect> dialects = {
    {"post_wedm_02", {.language = twire_language::compact, .starts_at_corners = true}},
    {"post_wedm_08", {.starts_at_corners = true}},
    {"post_wedm_09", {.absolute_centres = true, .starts_at_corners = true}},
    {"post_wedm_10", {.uv_are_ways = true, .upright_without_side = true}},
    {"post_wedm_15", {.uv_are_ways = true, .upright_without_side = true}},
    {"post_wedm_18", {.uv_are_ways = true}},
    {"post_wedm_19", {.language = twire_language::travel}},
    {"post_wedm_22", {.absolute_centres = true, .starts_at_corners = true}},
    {"post_wedm_23", {.language = twire_language::quadrant, .inches = true}},
    {"post_wedm_24", {.language = twire_language::position, .absolute_centres = true}},
    {"post_wedm_27", {.language = twire_language::pairs, .absolute_centres = true}},
    {"post_wedm_29", {.language = twire_language::rows}},
    {"post_wedm_30", {.ends_at_m02 = true}},
    {"post_wedm_31", {.absolute_centres = true}},
    {"post_wedm_32", {.language = twire_language::tool, .absolute_centres = true}},
    {"post_wedm_33", {.absolute_centres = true, .starts_at_corners = true, .thousandths = true, .cuts_by_m20 = true}},
};

bool is_among(char letter, std::string_view letters) { return letters.find(letter) != std::string_view::npos; }

class twire_control : public tcnc_control {
 public:
  twire_control(const twire_dialect& dialect, tguide guide) : dialect_(dialect), guide_(guide) {
    absolute_centres = dialect.absolute_centres;
  }

  void read(const std::string& line) {
    const std::size_t colon = line.find(':');  // between the words of both guides
    const bool has_own_part = guide_ == tguide::upper && colon != std::string::npos;
    tcontrol_block block = take_words(line.substr(0, colon));
    // These have an X of another meaning.
    for (const int code : {4, 10, 62, 64, 69})
      if (block.has('G', code)) return;
    if (guide_ == tguide::upper) move_to_upper_guide(block);
    if (has_own_part) {
      std::erase_if(block.words, [](const tcontrol_word& word) { return word.letter != 'G' || word.value < 40; });
      run(block);
      block = take_words(line.substr(colon + 1));
    }
    std::erase_if(block.words, [](const tcontrol_word& word) { return is_among(word.letter, "UVKL"); });
    run(block);
    if (has_own_part) uv_ = tpoint{place[0], place[1]} - lower_;
  }

 private:
  tcontrol_block take_words(const std::string& part) {
    tcontrol_block block = read_block(part);
    if (block.has('G', 20)) unit_ = 25.4;
    for (tcontrol_word& word : block.words) {
      if (word.letter == 'G' && word.value >= 140 && word.value <= 142) word.value -= 100;
      if (is_among(word.letter, "XYUVIJKLR"))
        word.value *= dialect_.thousandths && word.digits.find('.') == std::string::npos ? unit_ / 1000 : unit_;
    }
    for (const tcontrol_word& word : block.words)
      if (!is_among(word.letter, "GMT") && std::ranges::count(block.words, word.letter, &tcontrol_word::letter) > 1)
        refuse("a letter stands twice in " + part);
    std::erase_if(block.words, [](const tcontrol_word& word) { return !is_among(word.letter, "GMXYUVIJKLR"); });
    return block;
  }

  // It stands at X + U and Y + V; the centres of two arcs lie K and L apart.
  void move_to_upper_guide(tcontrol_block& block) {
    std::map<char, double> words;
    for (const tcontrol_word& word : block.words) words[word.letter] = word.value;
    auto moved = [&](char x, char y, const tpoint& from, bool is_way) {
      const tpoint base = is_way ? from : tpoint{};
      return tpoint{words.contains(x) ? base.x + words[x] : from.x, words.contains(y) ? base.y + words[y] : from.y};
    };
    const tpoint start = lower_;
    lower_ = moved('X', 'Y', lower_, false);
    if (block.has('G', 40) && dialect_.upright_without_side) uv_ = {};
    uv_ = moved('U', 'V', uv_, dialect_.uv_are_ways && !block.has('G', 92));
    if (!words.contains('X') && !words.contains('Y') && !words.contains('U') && !words.contains('V')) return;
    std::erase_if(block.words, [](const tcontrol_word& word) { return is_among(word.letter, "XYIJ"); });
    auto add = [&](char letter, double value) { block.words.push_back({.letter = letter, .value = value}); };
    add('X', lower_.x + uv_.x);
    add('Y', lower_.y + uv_.y);
    if (!words.contains('I') && !words.contains('J')) return;
    // The rounding of all these words adds up.
    const tpoint here{place[0], place[1]},
        told = (absolute_centres ? tpoint{} : start) + tpoint{words['I'] + words['K'], words['J'] + words['L']},
        centre = centre_between(here, lower_ + uv_, told, 0.01);
    add('I', centre.x - (absolute_centres ? 0 : here.x));
    add('J', centre.y - (absolute_centres ? 0 : here.y));
  }

  bool take_block(const tcontrol_block& block) override {
    if (block.has('G', 43)) side = 41;
    if (dialect_.cuts_by_m20 && (block.has('M', 20) || block.has('M', 21))) cuts_ = block.has('M', 20);
    if (!block.has('G', 92)) return false;
    for (const tcontrol_word& word : block.words)
      if (word.letter == 'X' || word.letter == 'Y') place[static_cast<std::size_t>(word.letter - 'X')] = word.value;
    return true;
  }
  // Wire-EDM machines find their own feed.
  void check_move(const tcontrol_move& move) const override {
    if (dialect_.starts_at_corners) return;
    tcontrol_move fed = move;
    fed.feed = 1;
    tcnc_control::check_move(fed);
  }

  void add_move(const tcontrol_move& move) override {
    if (cuts_) tcnc_control::add_move(move);
  }

  const twire_dialect dialect_;
  const tguide guide_;
  bool cuts_ = true;
  double unit_ = 1;
  tpoint lower_, uv_;  // for the upper guide
};

}  // namespace

twire_dialect dialect_of(std::string_view machine, const std::map<int, std::string>& options) {
  const auto known = dialects.find(machine);
  twire_dialect dialect = known != dialects.end() ? known->second : twire_dialect{};
  auto is_with = [&](std::string_view name, int option) { return machine == name && options.contains(option); };
  if (is_with("post_wedm_09", 129) || is_with("post_wedm_10", 127) || is_with("post_wedm_26", 120))
    dialect.thousandths = true;
  if (is_with("post_wedm_17", 126)) dialect.uv_are_ways = true;
  if (is_with("post_wedm_23", 120)) dialect.inches = false;
  return dialect;
}

tfollowed follow(const std::string& program, const twire_dialect& dialect, tguide guide) {
  twire_control control(dialect, guide);
  tfollowed followed;
  try {
    for (const std::string& line : as_iso_words(program, dialect, guide)) {
      if (dialect.ends_at_m02 && line.find("M02") != std::string::npos) break;
      control.read(line);
    }
  } catch (const tcontrol_fault& fault) {
    followed.fault = fault.what();
  }
  for (const tcontrol_move& move : control.moves)
    if (move.motion != 0) followed.cuts.push_back(path_of(move));
  // Two sixths of a small circle and a line back switch the compensation on and off.
  constexpr double loop = 0.25;
  if (dialect.language == twire_language::rows)
    std::erase_if(followed.cuts, [](const telement& cut) {
      return std::fabs((cut.kind() == accir ? std::fabs(cut.arc().radius) : element_length(cut)) - loop) < 0.001;
    });
  return followed;
}

}  // namespace kv
