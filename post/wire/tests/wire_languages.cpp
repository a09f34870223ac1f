#include "post/wire/tests/wire_languages.hpp"

#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/tests/support/followed_path.hpp"

#include <algorithm>
#include <cmath>
#include <map>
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

// Turns the lines of other languages into ISO words, those of a pair of moves into the words of one guide.
class ttranslator {
 public:
  ttranslator(const twire_dialect& dialect, tguide guide)
      : language_(dialect.language), guide_(guide), inches_(dialect.inches) {}

  std::string translate(std::string line) {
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
                                {"CV", "L"}});
        return line;
      case twire_language::position:
        return translate_position(line.substr(std::min<std::size_t>(line.find_first_not_of(':'), line.size())));
      case twire_language::tool:
        return translate_tool(line.substr(std::min(line.find_first_not_of("0123456789 "), line.size())));
      case twire_language::pairs:
        return translate_pair(line);
      case twire_language::compact:
        if (line.find("G40M2") != std::string::npos && line.find('S') == std::string::npos)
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
    const double radius = fields[4] / 1000;
    if (fields[1] == 1) return (cuts_ ? "G91G1" : "G91G0") + word('X', radius) + word('Y', fields[5] / 1000);
    const double turn = deg_to_rad(fields[1] == 2 ? -1 : 1);
    const tpoint centre = point_at({}, -radius, turn * fields[2]),
                 end = point_at(centre, radius, turn * (fields[2] + fields[3]));
    return (fields[1] == 2 ? "G91G2" : "G91G3") + word('X', end.x) + word('Y', end.y) + word('I', centre.x) +
           word('J', centre.y);
  }

  std::string translate_position(std::string line) {
    if (line.starts_with("CYC 7")) return translate_cycle(line);
    if (line.starts_with("POL ")) {
      centre_ = line.substr(4);
      replace_keywords(centre_, {{"XA", "I"}, {"YA", "J"}});
      return {};
    }
    // U and V are the place of the upper guide.
    const std::size_t upper = line.starts_with("POS") ? line.find(" U") : std::string::npos;
    if (upper != std::string::npos && guide_ == tguide::lower) line.resize(upper);
    if (upper != std::string::npos && guide_ == tguide::upper) {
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
    const bool upper = guide_ == tguide::upper;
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
    if (guide_ == tguide::lower) return "G" + line.substr(2, 1) + line.substr(place, second - place);
    std::string own = line.substr(second);
    replace_keywords(own, {{"IU", "I"}, {"JU", "J"}, {"U", "X"}, {"V", "Y"}});
    return "G" + line.substr(place - 1, 1) + own;
  }

  const twire_language language_;
  const tguide guide_;
  std::string centre_;  // told in a line before its arc
  const bool inches_;
  bool turns_ = false, clockwise_ = false, cuts_ = true;
};

// Of the compact control: the way in stands behind the first move of the contour, and the step in front of the way out
// is only looked at.
std::vector<std::string> in_order(std::vector<std::string> lines) {
  auto has = [&](std::size_t i, std::string_view word) {
    return i < lines.size() && lines[i].find(word) != std::string::npos;
  };
  for (std::size_t i = 0; i + 1 < lines.size(); ++i) {
    if (!has(i, "G0") || !has(i + 1, "G40")) continue;
    if (has(i + 2, "G45")) lines[i].clear();
    else if (!has(i, "G40")) std::swap(lines[i], lines[i + 1]), ++i;
  }
  return lines;
}

}  // namespace

std::vector<std::string> as_iso_words(const std::string& program, const twire_dialect& dialect, tguide guide) {
  std::istringstream text(upper_str(program));
  std::vector<std::string> lines;
  for (std::string line; std::getline(text, line);) lines.push_back(without_comments(line));
  if (dialect.language == twire_language::compact) lines = in_order(std::move(lines));
  ttranslator translator(dialect, guide);
  for (std::string& line : lines) line = remove_blanks(translator.translate(line));
  return lines;
}

}  // namespace kv
