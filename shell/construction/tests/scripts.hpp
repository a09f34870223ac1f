#pragma once
// Pieces of scripts, and their output in short.
#include "tests/support/drive.hpp"

#include <gtest/gtest.h>
#include <regex>
#include <string>

namespace kv {

// A command whose dialog is answered.
inline std::string typed(int command, const std::string& answer) {
  return "command " + std::to_string(command) + "\ncommand 2025\nanswer " + answer + "\n";
}
inline std::string typed_point(const std::string& at) { return typed(2001, "TPONTO 100=" + at); }
inline std::string typed_line(const std::string& from, const std::string& to) {
  return typed(2002, "TRETA 100=" + from + " 104=1 102=" + to);
}
inline std::string typed_circle(const std::string& centre, const std::string& radius) {
  return typed(2004, "TCIRC 100=" + centre + " 102=" + radius);
}
inline std::string typed_distance(const std::string& value) { return typed(2006, "TDIST 100=" + value); }
inline std::string typed_multiplier(const std::string& value) { return typed(2008, "TMULT 100=" + value); }

// Without the typed dialogs' names and whole numbers' decimals; of the status bar only snap mode and command, without
// what may follow it.
inline std::string in_short(std::string output) {
  output = std::regex_replace(output, std::regex("dialog T[A-Z]+\n"), "");
  output = std::regex_replace(output, std::regex(R"(status "[^"]*" "[^"]*" )"), "status ");
  output = std::regex_replace(output, std::regex("   (Choose|right button or Esc: the next one)[^\"]*"), "");
  return std::regex_replace(output, std::regex(R"(\.0000\b)"), "");
}

inline std::string output_of(const std::string& script, const std::vector<std::string>& settings = {}) {
  return in_short(tdrive().run(script, settings));
}

}  // namespace kv
