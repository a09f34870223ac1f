#include "post/wire/tests/wire_languages.hpp"

#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/tests/support/followed_path.hpp"

#include <algorithm>
#include <cmath>
#include <map>
#include <regex>
#include <sstream>

namespace kv {
namespace {

bool is_among(char letter, std::string_view letters) { return letters.find(letter) != std::string_view::npos; }

using tkeywords = std::vector<std::pair<std::string_view, std::string_view>>;

void replace_keywords(std::string& line, const tkeywords& keywords) {
  for (const auto& [keyword, word] : keywords)
    for (std::size_t at = 0; (at = line.find(keyword, at)) != std::string::npos; at += word.size())
      line.replace(at, keyword.size(), word);
}

// Knows the planes from the program, or else from the operator.
class tplane_reader {
 public:
  explicit tplane_reader(const twire_dialect& dialect)
      : dialect_(dialect), planes_(dialect.planes), xy_(pattern(dialect.xy_plane)), uv_(pattern(dialect.uv_plane)) {}

  // How far up a height is from the plane of X and Y to that of U and V.
  double share_at(double height, const std::string& line) {
    if (line.find("G20G90") != std::string::npos) unit_ = 25.4;
    if (!dialect_.xy_plane.empty()) take(line, xy_, planes_.xy, 0);
    if (!dialect_.uv_plane.empty()) take(line, uv_, planes_.uv, dialect_.uv_counts_from_xy ? planes_.xy : 0);
    const double way = planes_.uv - planes_.xy;
    const bool has_one = dialect_.language == twire_language::compact ||
                         dialect_.language == twire_language::quadrant || dialect_.language == twire_language::rows;
    return way == 0 || has_one ? 0 : (height - planes_.xy) / way;
  }

 private:
  static std::regex pattern(std::string_view words) { return std::regex(std::string(words) + "(-?[0-9.]+)"); }
  void take(const std::string& line, const std::regex& words, double& plane, double from) const {
    std::smatch found;
    if (!std::regex_search(line, found, words)) return;
    const std::string digits = found.str(1);
    const bool whole = dialect_.thousandths && digits.find('.') == std::string::npos;
    plane = from + std::stod(digits) * (whole ? 0.001 : unit_);
  }

  const twire_dialect& dialect_;
  twire_planes planes_;
  const std::regex xy_, uv_;
  double unit_ = 1;
};

// Turns the lines of other languages into ISO words, those of a pair of moves into the words of one.
class ttranslator {
 public:
  explicit ttranslator(const twire_dialect& dialect)
      : language_(dialect.language), inches_(dialect.inches), unit_(dialect.scale / 1000) {}

  std::string translate(std::string line, bool upper) {
    upper_ = upper;
    switch (language_) {
      case twire_language::travel:
        replace_keywords(line, {{"COMP LEFT", "G41"},
                                {"COMP RIGHT", "G42"},
                                {"COMP OFF", "G40"},
                                {"TRAV ", "G0 "},
                                {"INTL ", "G1 "},
                                {"INTC- ", "G2 "},
                                {"INTC+ ", "G3 "},
                                {"COOR ", "G92 "},
                                {"CX", "I"},
                                {"CY", "J"},
                                {"CU", "K"},
                                {"CV", "L"},
                                {"TAPER LEFT", "G51"},
                                {"TAPER RIGHT", "G52"},
                                {"TAPER OFF", "G50"},
                                {"TAPER ", "T"}});
        return line;
      case twire_language::position:
        return translate_position(line.substr(std::min<std::size_t>(line.find_first_not_of(':'), line.size())));
      case twire_language::tool:
        return translate_tool(line.substr(std::min(line.find_first_not_of("0123456789 "), line.size())));
      case twire_language::pairs:
        return translate_pair(line);
      case twire_language::compact:
        if (line.starts_with(':')) line[0] = 'N';
        if (line.find("M21") != std::string::npos || line.find("M22") != std::string::npos)
          replace_keywords(line, {{"G01", "G00"}});
        return with_steps(read_block(line), [](const tcontrol_word& word) { return word.value / 1000; });
      case twire_language::quadrant:
        return translate_quadrant(read_block(line));
      case twire_language::rows:
        return translate_row(line);
      default:
        return line;
    }
  }

 private:
  static std::string word(char letter, double value) { return letter + std::to_string(value); }
  template <class Value>
  static std::string with_steps(const tcontrol_block& block, Value value_of) {
    std::string line = "G91";
    for (const tcontrol_word& each : block.words)
      line += is_among(each.letter, "XYIJ") ? word(each.letter, value_of(each)) : each.letter + each.digits;
    return line;
  }

  // The digits count from the left, and the centre has no sign: the arc stays within its quadrant.
  std::string translate_quadrant(tcontrol_block block) {
    const std::size_t whole = inches_ ? 2 : 4;
    std::map<char, double> steps;
    for (tcontrol_word& each : block.words) {
      if (each.letter == 'G' && each.value <= 3) turns_ = each.value >= 2, clockwise_ = each.value == 2;
      if (!is_among(each.letter, "XYIJ")) continue;
      each.digits.insert(whole + (each.value < 0 ? 1 : 0), ".");
      each.value = std::stod(each.digits) * (inches_ ? 25.4 : 1);
      steps[each.letter] = each.value;
    }
    std::string line = with_steps(block, [](const tcontrol_word& each) { return each.value; });
    if (!turns_ || steps.empty()) return line;
    const tpoint end{steps['X'], steps['Y']};
    // The rest of an arc behind the border of its quadrant.
    if (end.x == 0 && end.y == 0) return line.substr(0, line.find_first_of("XYIJ"));
    tpoint best;
    double least = 1e9;
    for (const double x : {-1, 1})
      for (const double y : {-1, 1}) {
        const tpoint centre{x * steps['I'], y * steps['J']};
        const double error = std::fabs(point_distance(centre, {}) - point_distance(centre, end));
        const double sense = cross(tpoint{} - centre, end - centre);
        if ((sense < 0) == clockwise_ && error < least) least = error, best = centre;
      }
    line.erase(std::min(line.find_first_of("IJ"), line.size()));
    return line + word('I', best.x) + word('J', best.y);
  }

  // Block, motion, start angle, degrees, X, Y and class; a circle has its radius twice.
  std::string translate_row(const std::string& line) {
    std::vector<double> fields;
    std::istringstream text(line);
    for (std::string field; std::getline(text, field, '\t');) fields.push_back(read_real(field).value_or(0));
    if (fields.size() < 8) return {};
    fields.erase(fields.begin());
    if (fields[6] != 0) cuts_ = fields[6] == 2;
    const double radius = fields[4] * unit_;
    if (fields[1] != 1 && radius == 0) return {};
    if (fields[1] == 1) return (cuts_ ? "G91G1" : "G91G0") + word('X', radius) + word('Y', fields[5] * unit_);
    const double turn = deg_to_rad(fields[1] == 2 ? -1 : 1);
    const tpoint centre = point_at({}, -radius, turn * fields[2]),
                 end = point_at(centre, radius, turn * (fields[2] + fields[3]));
    return (fields[1] == 2 ? "G91G2" : "G91G3") + word('X', end.x) + word('Y', end.y) + word('I', centre.x) +
           word('J', centre.y);
  }

  std::string translate_position(std::string line) {
    if (line.starts_with("CYC 7")) return translate_cycle(line);
    if (const std::size_t at = line.find("ANGULO "); at != std::string::npos)
      return "A" + line.substr(at + 7, line.find(' ', at + 7) - at - 7);
    if (line.starts_with("POL ")) {
      centre_ = line.substr(4);
      replace_keywords(centre_, {{"XA", "I"}, {"YA", "J"}});
      return {};
    }
    // U and V are the place of the upper guide.
    const std::size_t upper = line.starts_with("POS") ? line.find(" U") : std::string::npos;
    if (upper != std::string::npos && !upper_) line.resize(upper);
    if (upper != std::string::npos && upper_) {
      line.erase(line.find(" X"), upper - line.find(" X"));
      replace_keywords(line, {{" U", " X"}, {" V", " Y"}});
    }
    replace_keywords(line, {{"CYC 2 M92", "G41"},
                            {"CYC 2 M91", "G42"},
                            {"CYC 2 M90", "G40"},
                            {"XA", "X"},
                            {"YA", "Y"},
                            {"POS C AH", "G3"},
                            {"POS C H", "G2"},
                            {"POS L", "G1"},
                            {"POS ", "G0 "}});
    const bool is_arc = line.starts_with("G2") || line.starts_with("G3");
    return is_arc && line.find(" R") == std::string::npos ? line + " " + centre_ : line;
  }
  // "CYC 73 X Y U V SXY1 PX PY PU PV SUV0": both arcs, that of the lower guide to the left.
  std::string translate_cycle(const std::string& line) const {
    const bool upper = upper_;
    const int arcs = line[5] - '0';
    auto word = [&](std::string_view name) {
      const std::size_t at = line.find(std::string(" ").append(name)) + 1 + name.size();
      return line.substr(at, line.find(' ', at) - at);
    };
    const std::string end = " X" + word(upper ? "U" : "X") + " Y" + word(upper ? "V" : "Y");
    if ((arcs & (upper ? 1 : 2)) == 0) return "G1" + end;
    return (word(upper ? "SUV" : "SXY") == "1" ? "G3" : "G2") + end + " I" + word(upper ? "PU" : "PX") + " J" +
           word(upper ? "PV" : "PY");
  }

  // "CC X5 Y2" is the centre of "C X9 Y2 DR+ RL F4".
  std::string translate_tool(std::string line) {
    if (line.starts_with("CC ")) {
      centre_ = line.substr(3);
      replace_keywords(centre_, {{"X", "I"}, {"Y", "J"}});
      return {};
    }
    const bool is_arc = line.starts_with("C X"), turns_left = line.find("DR+") != std::string::npos,
               is_rapid = line.find("F9999") != std::string::npos;
    if (!is_arc && !line.starts_with("L X")) return {};
    line.erase(line.find(" F"));
    replace_keywords(line, {{"L X", is_rapid ? "G0 X" : "G1 X"},
                            {"C X", turns_left ? "G3 X" : "G2 X"},
                            {" DR+", ""},
                            {" DR-", ""},
                            {" RL", " G41"},
                            {" RR", " G42"},
                            {" R0", " G40"}});
    return is_arc ? line + " " + centre_ : line;
  }

  // "KG32 X Y I J U V IU JU"; KR is the offset, below 0 to the left.
  std::string translate_pair(std::string line) const {
    const std::size_t at = line.find(" K");
    if (at == std::string::npos) {
      replace_keywords(line, {{"QF", "F"}, {"G11", "G1"}, {"G00 ", "G0 "}});
      return line;
    }
    line.erase(0, at + 1);
    if (line.starts_with("KR")) return line.starts_with("KR-") ? "G41" : line.starts_with("KR0 ") ? "G40" : "G42";
    const std::size_t place = line.find(' '), second = line.find(" U");
    if (second == std::string::npos) return "G" + line.substr(2, 1);
    if (!upper_) return "G" + line.substr(2, 1) + line.substr(place, second - place);
    std::string own = line.substr(second);
    replace_keywords(own, {{"IU", "I"}, {"JU", "J"}, {"U", "X"}, {"V", "Y"}});
    return "G" + line.substr(place - 1, 1) + own;
  }

  const twire_language language_;
  std::string centre_;  // told in a line before its arc
  const bool inches_;
  const double unit_;   // of whole numbers
  bool upper_ = false;  // of the places of the wire
  bool turns_ = false, clockwise_ = false, cuts_ = true;
};

// Of the compact control: behind the first G43 of a contour the way in stands second, and the step in front of the way
// out is only looked at.
std::vector<std::string> in_order(std::vector<std::string> lines) {
  auto has = [&](std::size_t i, std::string_view word) { return lines[i].find(word) != std::string::npos; };
  auto next_move = [&](std::size_t i) {
    while (i + 1 < lines.size() && !has(i, "G0")) ++i;
    return i;
  };
  bool is_new = true;
  for (std::size_t i = 0; i + 2 < lines.size(); ++i) {
    if (is_new && has(i, "G43")) {
      const std::size_t first = next_move(i);
      std::swap(lines[first], lines[next_move(first + 1)]);
      is_new = false;
    }
    if (has(i, "G0") && has(i + 1, "G40") && has(i + 2, "G45")) lines[i].clear();
    if (has(i, "G45") || has(i, "M02")) is_new = true;
  }
  return lines;
}

}  // namespace

std::vector<twire_line> as_iso_words(const std::string& program, const twire_dialect& dialect, double height) {
  if (dialect.language == twire_language::script) return script_words(program, height);
  std::istringstream text(upper_str(program));
  std::vector<std::string> lines;
  for (std::string line; std::getline(text, line);) lines.push_back(without_comments(line));
  if (dialect.language == twire_language::compact) lines = in_order(std::move(lines));
  ttranslator translator(dialect);
  tplane_reader planes(dialect);
  std::vector<twire_line> words;
  for (const std::string& line : lines) {
    const double share = planes.share_at(height, remove_blanks(line));
    words.push_back({remove_blanks(translator.translate(line, share > 0.5)), share});
  }
  return words;
}

}  // namespace kv
