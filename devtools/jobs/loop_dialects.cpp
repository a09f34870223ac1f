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

// "12 L X5 R0 F MAX" becomes "G0 X5", "13 LBL2" becomes "N2"; what neither moves nor counts becomes nothing.
std::string from_plain_language(std::string block) {
  std::string text = replaced(block.substr(std::min(block.find(' ') + 1, block.size())), "Q", "#");
  if (text.starts_with("LBL")) return replaced(text, "LBL", "N");
  if (text.starts_with("FN")) return replaced(text.substr(text.find(':') + 1), "LBL", "");
  if (!text.starts_with("L ") && !text.starts_with("Z")) return {};
  std::string move = text.find("F MAX") != std::string::npos ? "G0 " : "G1 ";
  for (std::string_view word : {"R0 ", "RL ", "RR ", "F MAX ", "L "}) text = replaced(text, word, "");
  return move + text;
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
    {.mark = "0 BEGIN PGM", .comment = "; ", .translate = from_plain_language},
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
     {{"P3=F11 P1\n", "IF P3<P1 GOTO "}, {" F1 ", "+"}, {" F2 ", "-"}, {"K", ""}, {"G28 ", ""}, {"P", "#"}}},
    {"#:RET", "( ", {{"#:RET", "\nN"}, {":RET", ""}, {"#IF", "IF"}, {"#V", "V"}, {"#R", "R"}, {"V", "#"}, {"R", "#1"}}},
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
      {"/", " D"}}},
    {"", "( "},
};

std::vector<std::string> lines_of(std::string_view text, std::string_view line_end) {
  std::vector<std::string> lines;
  while (!text.empty()) {
    lines.emplace_back(text.substr(0, text.find(line_end)));
    text.remove_prefix(std::min(lines.back().size() + line_end.size(), text.size()));
  }
  return lines;
}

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
  std::vector<std::string> blocks = lines_of(text, "\n");
  for (std::string& block : blocks) {
    // Lines that frame the program.
    if (block.find_first_of("%O:@$?") == 0 || block.ends_with('%')) block.clear();
    block = in_common_signs(dialect.translate ? dialect.translate(block) : block);
  }
  return blocks;
}

}  // namespace kv
