#include "post/contour/tests/contour_control.hpp"

#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/tests/support/followed_path.hpp"

#include <algorithm>
#include <sstream>

namespace kv {
namespace {

const std::map<std::string_view, tcontour_dialect> dialects = {
    {"post_cut_01", {.language = tcontour_language::steps, .compensates = false}},
    {"post_edm_01", {.needs_feed = false, .spot = "M98P9000"}},
    {"post_edm_02", {.absolute_centres = true, .needs_feed = false}},
    {"post_grind_04", {.axes = "ZXKI", .diameter = true}},
    {"post_grind_05", {.axes = "ZXKI", .diameter = true, .radius = 'P'}},
    {"post_grind_06", {.axes = "ZXKI"}},
    {"post_grind_07", {.compensates = false}},
    {"post_grind_08", {.axes = "ZYKJ", .y_factor = -1, .compensates = false}},
    {"post_grind_09", {.language = tcontour_language::table, .absolute_centres = true, .compensates = false}},
    {"post_laser_01", {.needs_feed = false, .begins = "O0008"}},
    {"post_laser_02", {.needs_feed = false, .begins = "U60"}},
    {"post_sander_01", {.axes = "ZXKI", .x_factor = -1, .mirrored = true}},
    {"post_wedm_34", {.compensates = false}},
    {"post_wedm_35", {.compensates = false}},
    {"post_weld_01", {.begins = "N009 G92", .spot = "G25N001"}},
};

class tcontour_control : public tcnc_control {
 public:
  explicit tcontour_control(const tcontour_dialect& dialect) : dialect_(dialect) {
    absolute_centres = dialect.absolute_centres;
  }

  std::vector<double> heads;  // of each move
  double depth = 0;

  tpoint stands_at() const { return {place[0], place[1]}; }

  void read(const std::string& line) {
    tcontrol_block block = read_block(line);
    if (const tcontrol_word* angle = block.find('C')) head_ = angle->value;
    if (const tcontrol_word* height = block.find('Z')) depth = std::min(depth, height->value);
    // A dwell, the way to the reference point and a new zero of the head are no moves.
    for (const int code : {4, 28, 52, 53, 60, 92, 111, 140})
      if (block.has('G', code)) return;
    for (const tcontrol_word& word : block.words)
      if (word.letter != 'G' && word.letter != 'M' &&
          std::ranges::count(block.words, word.letter, &tcontrol_word::letter) > 1)
        refuse("a letter stands twice");
    std::vector<tcontrol_word> words;
    for (tcontrol_word word : block.words) {
      const std::size_t axis = dialect_.axes.find(word.letter);
      if (word.letter == 'G') {
        if (word.value >= 150 && word.value <= 152) word.value -= 110;
        if (word.value == 8) word.value = 1;
        if (dialect_.mirrored && (word.value == 2 || word.value == 3)) word.value = 5 - word.value;
        words.push_back(word);
      } else if (axis != std::string_view::npos) {
        word.letter = "XYIJ"[axis];
        word.value *= axis % 2 == 0 ? dialect_.x_factor : dialect_.y_factor;
        if (dialect_.diameter && axis == 1) word.value /= 2;
        words.push_back(word);
      } else if (word.letter == dialect_.radius || word.letter == 'F') {
        if (word.letter != 'F') word.letter = 'R';
        words.push_back(word);
      }
    }
    block.words = words;
    run(block);
  }

 private:
  void add_move(const tcontrol_move& move) override {
    tcnc_control::add_move(move);
    heads.push_back(head_);
  }
  void check_move(const tcontrol_move& move) const override {
    if (!dialect_.compensates) return;
    tcontrol_move fed = move;
    if (!dialect_.needs_feed) fed.feed = 1;
    tcnc_control::check_move(fed);
  }
  const tcontour_dialect dialect_;
  double head_ = 0;
};

// "3  10  5  0  2" is a line, with a centre before the radius it is an arc.
std::string translate_row(const std::string& line) {
  std::vector<std::string> fields;
  std::istringstream text(line);
  for (std::string field; text >> field;) fields.push_back(field);
  const bool is_arc = fields.size() == 7;
  if ((!is_arc && fields.size() != 5) || !read_real(fields[0])) return {};
  std::string block = fields.back() == "2" ? "G41" : "G40";
  if (!is_arc) return block + "G1X" + fields[1] + "Y" + fields[2];
  return block + (fields[5][0] == '-' ? "G2X" : "G3X") + fields[1] + "Y" + fields[2] + "I" + fields[3] + "J" +
         fields[4];
}

// Functions, and steps with their signs; an arc has its centre and a sign behind them.
class tstep_reader {
 public:
  std::string translate(const std::string& line) {
    if (line == "5" || line == "6") rapid_ = line == "5";
    if (line == "29" || line == "30" || line == "38") side_ = line == "29" ? "G41" : line == "30" ? "G42" : "G40";
    if (!line.starts_with('+') && !line.starts_with('-')) return {};
    std::vector<double> steps;
    for (std::size_t at = 0; at < line.size();) {
      const std::size_t behind = std::min(line.find_first_of("+-", at + 1), line.size());
      steps.push_back(read_real(line.substr(at, behind - at)).value_or(0) / 10);
      at = behind;
    }
    const tpoint end{steps[0], steps[1]};
    if (steps.size() < 5) return side_ + (rapid_ ? "G91G0" : "G91G1") + words('X', 'Y', end);
    const tpoint centre = centre_between({}, end, {steps[2], steps[3]}, 1);
    return side_ + (line.ends_with('+') ? "G91G3" : "G91G2") + words('X', 'Y', end) + words('I', 'J', centre);
  }

 private:
  static std::string words(char x, char y, const tpoint& value) {
    return x + std::to_string(value.x) + y + std::to_string(value.y);
  }

  bool rapid_ = false;
  std::string side_ = "G40";
};

// "Z[H200]" is a place by a parameter, "F=80" a feed.
std::string plain_words(std::string line) {
  for (std::size_t open; (open = line.find('[')) != std::string::npos && open > 0;)
    line.erase(open - 1, std::min(line.find(']', open), line.size()) - open + 2);
  std::erase(line, '=');
  return remove_blanks(line);
}

}  // namespace

tcontour_dialect dialect_of(std::string_view machine, const std::map<int, std::string>& options) {
  const auto known = dialects.find(machine);
  tcontour_dialect dialect = known != dialects.end() ? known->second : tcontour_dialect{};
  if (machine == "post_grind_01" && (options.contains(120) || options.contains(121))) dialect.spot = "G0X";
  const bool is_cylindrical = dialect.axes == "ZXKI" && !dialect.mirrored;
  if (is_cylindrical && options.contains(122)) dialect.x_factor = dialect.y_factor = -1;  // for dressing
  return dialect;
}

tfollowed follow(const std::string& program, const tcontour_dialect& dialect) {
  tcontour_control control(dialect);
  tstep_reader steps;
  tfollowed followed;
  std::istringstream text(upper_str(program.substr(std::min(program.find(dialect.begins), program.size()))));
  try {
    for (std::string line; std::getline(text, line);) {
      line = without_comments(line);
      if (dialect.language == tcontour_language::table) line = translate_row(line);
      if (dialect.language == tcontour_language::steps) line = steps.translate(line);
      line = plain_words(line);
      control.read(line);
      if (!dialect.spot.empty() && line.find(dialect.spot) != std::string::npos)
        followed.spots.push_back(control.stands_at());
    }
  } catch (const tcontrol_fault& fault) {
    followed.fault = fault.what();
  }
  followed.depth = control.depth;
  for (std::size_t i = 0; i < control.moves.size(); ++i) {
    if (control.moves[i].motion == 0) continue;
    followed.cuts.push_back(path_of(control.moves[i]));
    followed.heads.push_back(control.heads[i]);
  }
  return followed;
}

}  // namespace kv
