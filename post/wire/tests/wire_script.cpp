// The job script: works with their attributes, and behind it a section of ISO words for each.
#include "common/text/format.hpp"
#include "post/tests/support/followed_path.hpp"
#include "post/wire/tests/wire_languages.hpp"
#include "tests/support/control.hpp"

#include <cmath>
#include <map>
#include <regex>
#include <sstream>

namespace kv {
namespace {

using tattributes = std::map<std::string, std::string>;

double number(const tattributes& attributes, const std::string& name) {
  const auto found = attributes.find(name);
  return found == attributes.end() ? 0 : std::stod(found->second);
}

struct tscript {
  tattributes piece;
  std::vector<tattributes> works;

  void read(const std::string& line) {
    static const std::regex attribute(R"lines(ATTRIBOBJECT\((PIECE|WORK),.*,ID_(\w+),"?([^",]*)"?,JE_DIM)lines");
    if (line.find("JE_CREATE(WORK") != std::string::npos) works.emplace_back();
    std::smatch found;
    if (!std::regex_search(line, found, attribute)) return;
    (found.str(1) == "PIECE" ? piece : works.back())[found.str(2)] = found.str(3);
  }
};

// The words of a block at the work's place.
std::string words_of(const std::string& line, const tattributes& work) {
  std::string words;
  for (const tcontrol_word& word : read_block(without_comments(line)).words) {
    if (word.letter == 'Z') continue;
    const double shift = word.letter == 'X' ? number(work, "POSX") : word.letter == 'Y' ? number(work, "POSY") : 0;
    words += word.letter == 'G' ? "G" + word.digits : word.letter + real_to_str(word.value + shift, 6);
  }
  return words;
}

}  // namespace

std::vector<twire_line> script_words(const std::string& program, double height) {
  std::istringstream text(upper_str(program));
  std::vector<std::string> lines;
  for (std::string line; std::getline(text, line);) lines.push_back(line);

  tscript script;
  std::vector<twire_line> words;
  std::size_t work = 0;
  bool is_upper = false;  // the second line of each block
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (lines[i].starts_with("@ISO")) ++work;
    if (work == 0) script.read(lines[i]);
    if (work == 0 || !lines[i].starts_with('N')) continue;
    const tattributes& own = script.works.at(work - 1);
    const bool has_second = i + 1 < lines.size() && lines[i + 1].starts_with(' ');
    if (lines[i].starts_with("N00001 ")) {
      auto off = [&](const std::string& line) {
        const double told = std::stod(line.substr(line.find('Z') + 1));
        return std::fabs(told + number(own, "POSZ") + number(script.piece, "HEIGHT") - height);
      };
      is_upper = has_second && off(lines[i + 1]) < off(lines[i]);
      const auto side = own.find("PUNCH");
      const bool is_left = side != own.end() && side->second == "C_LEFT",
                 is_right = side != own.end() && side->second == "C_RIGHT";
      words.push_back({"A" + real_to_str(number(own, "TAPER"), 4) + (is_left ? "G41" : is_right ? "G42" : "G40")});
    }
    words.push_back({words_of(is_upper ? lines[i + 1] : lines[i], own)});
  }
  return words;
}

}  // namespace kv
