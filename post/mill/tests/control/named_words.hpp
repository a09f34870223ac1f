#pragma once
// Reads the words of a block by their names, which may be longer than a letter.
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

inline bool contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }
std::vector<std::string_view> parts_of(std::string_view text, char separator);

// "X12.5", "X 12.5", "R02=5", "R02 5" and "Q201 = -9" have the names X, R02 and Q201, and the values of
// "CYCLE81(10,0)" a1 and a2. Of two equal names the first one counts.
using twords = std::map<std::string, double, std::less<>>;
twords words_of(std::string_view block);

}  // namespace kv
