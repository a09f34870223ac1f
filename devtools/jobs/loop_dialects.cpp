#include "devtools/jobs/loop_dialects.hpp"

#include <algorithm>
#include <utility>

namespace kv {
namespace {

std::string replaced(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

std::vector<std::string> lines_of(std::string_view text, std::string_view line_end) {
  std::vector<std::string> lines;
  while (!text.empty()) {
    lines.emplace_back(text.substr(0, text.find(line_end)));
    text.remove_prefix(std::min(lines.back().size() + line_end.size(), text.size()));
  }
  return lines;
}

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

std::string without_number(const std::string& block) {
  return block.substr(std::min(block.find(' '), block.size() - 1) + 1);
}

std::string axis_words(const std::string& block) {
  std::string words;
  for (const std::string& word : lines_of(block, " "))
    if (word.starts_with("IA")) words += "G91 " + word.substr(1) + " G90 ";
    else if (word.size() > 1 && word.find_first_of("XYZA") == 0 && !(word[1] >= 'A' && word[1] <= 'Z'))
      words += word + " ";
  return words;
}

// "X5 Z8" becomes "I5 K8", the centre of the arcs that follow.
std::string pole_words(const std::string& block) {
  std::string words = axis_words(block);
  for (char& c : words)
    if (c >= 'X' && c <= 'Z') c = static_cast<char>(c - 'X' + 'I');
  return words;
}

std::string word_of(const std::string& block, std::string_view name) {
  for (const std::string& word : lines_of(block, " "))
    if (word.starts_with(name) && word.size() > name.size()) return word.substr(name.size());
  return {};
}

// "12 L X5 RL F MAX" becomes "G0 G41 X5", "12 L X5 F" becomes "G9 X5", "12 C X5 DR+" becomes "G3 X5", and "13 LBL2"
// becomes "N2"; what neither moves nor counts nor names a tool becomes nothing.
std::string from_plain_language(std::string block) {
  std::string text = replaced(replaced(replaced(without_number(block), "Q", "#"), ",", "."), "LBL ", "LBL");
  if (text.starts_with("LBL")) return replaced(text, "LBL", "N");
  if (text.starts_with("FN")) return replaced(text.substr(text.find(':') + 1), "LBL", "");
  if (text.starts_with("TOOL DEF ") && holds(text, " R"))
    return "G10 P" + lines_of(text, " ").at(2) + " R" + word_of(text, "R");
  if (text.starts_with("TOOL CALL ")) return "T" + lines_of(text, " ").at(2);
  if (text.starts_with("CC ")) return pole_words(text);
  const bool turns = text.starts_with("C ") || text.starts_with("CR ") || text.starts_with("CP ");
  if (!turns && !text.starts_with("L ") && text.find_first_of("YZA") != 0) return {};
  std::string codes = holds(text, "F MAX") || holds(text, "F9999") ? "G0 " : holds(text, " F ") ? "G9 " : "G1 ";
  if (turns) codes = std::string(text.starts_with("CP ") ? "G1" : "G") + (holds(text, "DR+") ? "3 " : "2 ");
  std::string radius;
  if (text.starts_with("CR ")) {
    radius = "R" + word_of(text, "R") + " ";
    text = replaced(text, " " + radius, " ");
  }
  if (text.starts_with("CP ")) radius = "H" + word_of(text, "IPA") + " ";
  for (auto [side, code] : {std::pair{" R0 ", "G40 "}, {" RL ", "G41 "}, {" RR ", "G42 "}})
    if (holds(text, side)) codes += code;
  std::string speed = word_of(text, "F");
  return codes + axis_words(text) + radius + (speed.empty() || codes.starts_with("G0") ? "" : "F" + speed + " ");
}

// "N7 D01 Q04 P01 +Q01 P02 2" becomes "#04=+#01+2".
std::string from_d_functions(std::string block) {
  std::string text = replaced(without_number(block), "Q", "#");
  if (text.starts_with("G98 L")) return replaced(text, "G98 L", "N");
  if (text.starts_with("G3") || holds(text, "G71")) return {};
  if (!text.starts_with("D")) return text;
  if (text.starts_with("D11")) return replaced(replaced(replaced(text, "D11 P01", "IF"), " P02 ", ">"), "P03", "GOTO");
  return replaced(replaced(text.substr(4), " P01 ", "="), " P02 ", text.starts_with("D02") ? "-" : "+");
}

// ":POS L X5 F0" becomes "G0 X5", ":FUNC 2 SUB P0 H1 P1 H1 P2 H2" becomes "#1=#1-#2".
std::string from_pos_blocks(std::string block) {
  std::string text = block.substr(std::min(block.find_first_not_of(".0123456789"), block.size()));
  for (std::string letter : {"X", "Y", "Z", "R"}) text = replaced(text, " " + letter + " ", " " + letter);
  const bool left = holds(text, " AH "), turns = text.starts_with("POS C ") || text.starts_with("POS H ");
  if (turns) text.erase(4, left ? 5 : 4);
  text = replaced(replaced(replaced(text, " A A ", " A"), " AA", " A"), "H", "#");
  if (text.starts_with("LBS ")) return replaced(text, "LBS ", "N");
  if (text.starts_with("FUNC 18")) return "IF #1>#3 GOTO " + lines_of(text, " ").at(4);
  if (text.starts_with("FUNC"))
    return replaced(replaced(text.substr(text.find('#')), " P1 ", "="), " P2 ", holds(text, "SUB") ? "-" : "+");
  if (text.starts_with("TDF ")) return "G10 P" + lines_of(text, " ").at(1) + " R" + word_of(text, "R");
  if (text.starts_with("TCL ")) return "T" + word_of(text, "Z");
  if (text.starts_with("POL ")) return pole_words(text);
  if (std::size_t side = text.find("M9"); text.starts_with("CYC") && side < text.size()) {
    const char code = (text + " ")[side + 2];
    if (code >= '0' && code <= '2') return std::string("G4") + code;
  }
  if (text.starts_with("CYC 2 T")) return text.substr(6);
  if (!text.starts_with("POS")) return {};
  if (holds(text, " M95")) return "G53 G0 " + axis_words(text);
  std::string speed = word_of(replaced(text, " F ", " F"), "F");
  const bool rapid = speed == "0" || (speed == "5000" && holds(text, "F 5000"));
  std::string code = turns ? (left ? "G3 " : "G2 ") : rapid ? "G0 " : "G1 ", radius = word_of(text, "R");
  return code + axis_words(text) + (radius.empty() ? "" : "R" + radius + " ") +
         (rapid || speed.empty() ? "" : "F" + speed + " ");
}

std::string from_statements(std::string block) {
  if (holds(block, "COMP|OFF")) return "G40";
  if (holds(block, "/PT ABS ")) return "G81 X" + word_of(block, "X") + " Y" + word_of(block, "Y");
  if (!holds(block, "RAPID ABS ") && !holds(block, "LINE ABS ") && !holds(block, "ARC|") && !holds(block, "COMP|ON"))
    return {};
  std::string code = holds(block, "RAPID")   ? "G0 "
                     : holds(block, " CCW ") ? "G3 "
                     : holds(block, " CW ")  ? "G2 "
                                             : "G1 ";
  if (std::size_t last = block.rfind(" Z"); holds(block, "COMP|ON")) {
    code += (holds(block, " LFT ") ? "G41 U" : "G42 U") + word_of(block, "D") + " ";
    block = block.substr(0, block.rfind(" Z", last - 1)) + block.substr(last);  // its height stands twice
  }
  for (auto [name, letter] : {std::pair{"XC", " I"}, {"YC", " J"}})
    if (std::string centre = word_of(block, name); !centre.empty()) code += letter + centre + " ";
  if (std::string speed = word_of(block, "F"); !speed.empty()) code += " F" + speed + " ";
  return code + axis_words(replaced(replaced(block, "XC", "I"), "YC", "J"));
}

// A router makes rapid moves with G01, and a helix with G72 and G73.
std::string from_router(std::string block) {
  block = replaced(replaced(block, "G72", "G02"), "G73", "G03");
  return holds(block, "F1000.") || holds(block, "F166.65") ? replaced(block, "G01", "G00") : block;
}

std::string without_comment_line(std::string block) { return block.starts_with('(') ? "" : block; }

// "N0012 G01 F500 X+10000" becomes "G01 X+0010.000".
std::string from_thousandths(std::string block) {
  std::string text;
  if (!block.starts_with('N')) return text;
  // The control itself leads to a compensated path.
  const bool leads_in = holds(block, " G47 ");
  if (leads_in) block = replaced(replaced(replaced(block, "G47 ", ""), "G60 ", ""), "G00", "G01") + " D";
  if (holds(block, " Z")) block = replaced(block, " J", " K");
  const bool has_lead = leads_in || holds(block, " G45 ") || holds(block, " G47 ");
  for (std::string word : lines_of(block, " ")) {
    if (has_lead && word.starts_with('A')) continue;  // its length
    if (word.find_first_of("XYZIJKA") == 0) text += word.insert(2, "000").insert(word.size() - 3, ".") + " ";
    else if (word.find_first_of(leads_in ? "GFTD" : "GFT") == 0 && word.size() > 1) text += word + " ";
  }
  return text;
}

// "L01 N0009 N0030" becomes those blocks.
std::vector<std::string> with_repeats(const std::vector<std::string>& blocks) {
  std::vector<std::string> all;
  for (const std::string& block : blocks) {
    if (!holds(block, " L01 N")) {
      all.push_back(block);
      continue;
    }
    std::vector<std::string> words = lines_of(block, " ");
    auto numbered = [&](const std::string& number) {
      return std::ranges::find_if(blocks, [&](const std::string& other) { return other.starts_with(number); });
    };
    all.insert(all.end(), numbered(words.at(2)), numbered(words.at(3)) + 1);
  }
  return all;
}

// "G65 H02 P#504 Q#501 R2." becomes "#504=#501+2.".
std::string from_macro_calls(std::string block) {
  std::size_t call = block.find("G65 H");
  if (call == std::string::npos) return block;
  auto word = [&](char letter) {
    std::size_t at = block.find(letter, call);
    return at == std::string::npos ? "0" : block.substr(at + 1, block.find(' ', at) - at - 1);
  };
  std::string number = block.substr(0, call), function = word('H');
  if (function == "83") return number + "IF " + word('Q') + ">" + word('R') + " GOTO " + word('P');
  return number + word('P') + "=" + word('Q') + (function == "03" ? "-" : "+") + word('R');
}

// "(IF,P01-P03,a,b,c)" goes to a while the difference is above 0.
std::string from_three_way_jumps(std::string block) {
  if (block.find("(IF,") != std::string::npos) block = replaced(replaced(block, "(IF,", "IF "), "P03,", "P03>0 GOTO ");
  else if (block.find('=') != std::string::npos) block = replaced(replaced(block, "(", ""), ")", "");
  return replaced(replaced(block, ",", " "), "P", "#");
}

// Whatever stands in brackets is a comment here.
std::string from_e_parameters(std::string block) {
  block = block.substr(0, std::min(block.find('('), block.find("G99")));
  return replaced(replaced(block, "G29 E4=E4-0.001 E4 N=", "IF E4-0.001>0 GOTO "), "E", "#");
}

using treplacements = std::vector<std::pair<std::string_view, std::string_view>>;

struct tdialect {
  std::string_view mark;       // that its programs hold
  std::string_view comment;    // begins one
  treplacements replacements;  // in this order, in the whole program; "\n" ends a block
  std::string (*translate)(std::string block) = nullptr;
};

const tdialect dialects[] = {
    // Lathes with driven tools: their C or A stands for Y.
    {"G28 C0.", "( ", {{"G28 C0.", ""}, {"S2=", "S"}, {"C", "Y"}, {"A", "Y"}}},
    {"M201", "( ", {{"A", "Y"}}},
    {"SETMS(2)",
     "( ",
     {{"SETMS(2)", ""},
      {"SETMS", ""},
      {"SPOS[1]=0", ""},
      {"DIAMOF", ""},
      {"DIAMON", ""},
      {"TRANSMIT", ""},
      {"TRAFOOF", ""},
      {"M2=", "M"},
      {"S2=", "S"},
      {":\n", "\n"},
      {"CR=", "D"},
      {"\nRETORNO", "\nN"},
      {"GOTOB RETORNO", "GOTO "},
      {"R", "#"},
      {"A", "Y"}}},
    {.mark = "0 BEGIN PGM", .comment = "; ", .translate = from_plain_language},
    {.mark = "1 TOOL DEF", .comment = "; ", .translate = from_plain_language},
    {.mark = "N9999 %", .comment = "; ", .translate = from_d_functions},
    {"POS L ", "; ", {{":", ""}}, from_pos_blocks},
    {.mark = "1 MODE", .comment = "||", .translate = from_statements},
    {.mark = "G97 S", .comment = "//", .translate = from_router},
    {.mark = "(&P", .comment = "(", .translate = from_thousandths},
    {"G54 G94 G90 G71 G1",
     "( ",
     {{"@146 R701 R703 K-", "IF #1>#3 GOTO "},
      {"R70", "#"},
      {" R01 R03", ""},
      {"@02 -", "IF #1>#3 GOTO "},
      {"R01-R02", "#1=#1-#2"},
      {"R04 ", "#4=#1+"},
      {"R01\n", "\n"},
      {"ZR0", "Z#"},
      {"YR0", "Y#"},
      {"+R0", "+#"},
      {"R01 ", "#1="},
      {"R02 ", "#2="},
      {"R03 ", "#3="},
      {" U", " R"}}},
    {" G71 G54 G90 G94",
     ";",
     {{"SOFT", ""},
      {"CFTCP", ""},
      {"CFC", ""},
      {"HSC(0.02)", ""},
      {"CYCLE832(0.01,1,1)", ""},
      {"\nRETORNO", "\nN"},
      {":\n", "\n"},
      {"GOTOB RETORNO", "GOTO "},
      {"R", "#"},
      {"C#=", "R"},
      {"TU#N=", "P"}}},
    {"(PGM, NAME",
     "; ",
     {{" P", " R"},
      {"#A", "#1"},
      {"#B", "#2"},
      {"#C", "#3"},
      {"#D", "#4"},
      {"(IF", "IF "},
      {"GOTO[RET", "GOTO "},
      {"])", ""},
      {"[RET", "\nN"},
      {"[N", "T"},
      {"[", ""},
      {"]", ""}}},
    {"G17 G71 G90 O0",
     "(MSG",
     {{" P", " R"},
      {"G10=", ""},
      {" V", "="},
      {"[T", "#"},
      {"]", ""},
      {"Q", "\nN"},
      {"G11 E", "IF "},
      {"L-", "GOTO "}}},
    {"G62 K", "[", {{"L=", "\nN"}, {"{", "IF "}, {"} L", " GOTO "}, {"P", "#"}, {"G49 K", "D"}, {"G49 i", "W"}}},
    {"G17 Q1",
     " (",
     {{"IF %1.gt.(%3+0.001)", ""},
      {"GOTO &RET", "IF %1>%3+0.001 GOTO "},
      {"ENDIF", ""},
      {"&RET", "\nN"},
      {"%", "#"},
      {" R-", " Q"},
      {" R", " R-"},
      {" Q", " R"}},
     without_comment_line},
    {"\nG66 ",
     ";",
     {{"\nO", "\nV"},
      {" O", " V"},
      {"G39 D(", "#4=("},
      {") A(", ") #1=("},
      {"G39 A", "#1="},
      {" B", " #2="},
      {" C", " #3="},
      {"M(GT(LA-LC))H", "IF #1>#3 GOTO "},
      {"LA", "#1"},
      {"LB", "#2"},
      {"LD", "#4"},
      {"Z(GA)", ""}}},
    {"G54 G90 \r\n:T", "(", {{":", ""}, {" = ", "="}, {" + ", "+"}, {" - ", "-"}, {"LBS ", "N"}}},
    {"P5=F11 P8",
     "(",
     {{"P5=F11 P8", "P99=P5-P8"},
      {"P10=F11 P8", "P99=P10-P8"},
      {"G28 N", "IF P99<0 GOTO "},
      {" F1 P", "+P"},
      {" F1 K", "+"},
      {" F2 P", "-P"},
      {"K", ""},
      {"P", "#"}}},
    {"(Z TROCA)", "("},
    {.mark = "G65 H", .comment = "( ", .translate = from_macro_calls},
    {.mark = "@\r\n%", .comment = "(C,", .translate = from_three_way_jumps},
    {.mark = "%PM", .comment = "( ", .translate = from_e_parameters},
    {"AA1=", "( ", {{"AA", "#"}, {"] N", "] GOTO "}}},
    {"N#551", "( ", {{"N#551", "#551"}}},
    {"G53 O1", "* "},
    {"*% (M-", "[", {{"G0*2", "G0"}, {"THEN L0", "GOTO"}, {"P", "#"}}},
    {",--MX,", "; ", {{"(IF ", "IF "}, {"(P", "P"}, {")\n", "\n"}, {")", ""}, {"P", "#"}}},
    {"F11 P1",
     "( ",
     {{"P3=F11 P1\n", "IF P3<P1 GOTO "},
      {" F1 ", "+"},
      {" F2 ", "-"},
      {"=K", "="},
      {"+K", "+"},
      {"G28 ", ""},
      {"P", "#"}}},
    {"#:RET",
     "( ",
     {{"#:RET", "\nN"},
      {":RET", ""},
      {"#IF", "IF"},
      {"#V", "V"},
      {"#R", "R"},
      {"V", "#"},
      {"R", "#1"},
      {"#10+", "R"},
      {"#10-", "R-"}}},
    {"G71 G75",
     "; ",
     {{"?Z1<GT>Z3\n=L", "IF #1>#3 GOTO "},
      {"\nL", "\nN"},
      {"Z1=Z1-Z2", "#1=#1-#2"},
      {"=Z1", "=#1"},
      {"+Z1", "+#1"},
      {"Z1=", "#1="},
      {"Z2=", "#2="},
      {"Z3=", "#3="},
      {"Z4=", "#4="},
      {"Z5=", "#5="},
      {"Z6=", "#6="},
      {"Z1 ", "Z#1 "},
      {"Z4\n", "Z#4\n"},
      {"Z5 ", "Z#5 "},
      {"Z6 ", "Z#6 "},
      {"/", " U"}}},
    {"", "( "},
};

// Brackets and comparisons, which many write in their own way.
std::string in_common_signs(std::string block) {
  for (auto [from, to] : {std::pair{"(", "["}, {")", "]"}, {"GT", ">"}, {"THEN ", ""}})
    block = replaced(std::move(block), from, to);
  return block;
}

}  // namespace

std::vector<std::string> plain_blocks(std::string_view program) {
  const tdialect& dialect =
      *std::ranges::find_if(dialects, [&](const tdialect& d) { return program.find(d.mark) != program.npos; });
  std::string text;
  for (const std::string& line : lines_of(program, "\r\n"))
    text.append(line.substr(0, line.find(dialect.comment))).append("\n");
  for (auto [from, to] : dialect.replacements) text = replaced(std::move(text), from, to);
  std::vector<std::string> blocks = with_repeats(lines_of(text, "\n"));
  for (std::string& block : blocks) {
    // Lines that frame the program.
    if (block.find_first_of("%O:@$?") == 0 || block.ends_with('%')) block.clear();
    block = in_common_signs(dialect.translate ? dialect.translate(block) : block);
  }
  return blocks;
}

}  // namespace kv
