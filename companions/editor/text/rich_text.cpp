#include "companions/editor/text/rich_text.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "companions/editor/text/edited_text.hpp"
#include "platform/base/codepage.hpp"

#include <algorithm>
#include <utility>
#include <vector>

namespace kv {
namespace {

void append_escaped(std::string& file, std::string_view text) {
  for (std::size_t at = 0; at < text.size(); ++at) {
    const auto byte = static_cast<unsigned char>(text[at]);
    if (text.substr(at).starts_with(line_end)) {
      file += "\\par\r\n";
      ++at;
    } else if (byte == '\t') {
      file += "\\tab ";
    } else if (byte < ' ' || byte > '~' || byte == '\\' || byte == '{' || byte == '}') {
      file.append("\\'").append(lower_str(int_to_hex(byte, 2)));
    } else {
      file += text[at];
    }
  }
}

// Groups that hold no text of the document.
constexpr std::string_view aside[] = {
    "fonttbl",   "colortbl",          "stylesheet", "info",    "pict",    "object",   "header",
    "headerl",   "headerr",           "footer",     "footerl", "footerr", "footnote", "fldinst",
    "listtable", "listoverridetable", "*"};
constexpr std::pair<std::string_view, std::string_view> signs[] = {{"par", line_end},
                                                                   {"line", line_end},
                                                                   {"row", line_end},
                                                                   {"page", line_end},
                                                                   {"sect", line_end},
                                                                   {"\r", line_end},
                                                                   {"\n", line_end},
                                                                   {"tab", "\t"},
                                                                   {"cell", "\t"},
                                                                   {"\\", "\\"},
                                                                   {"{", "{"},
                                                                   {"}", "}"},
                                                                   {"~", "\xA0"},
                                                                   {"_", "-"},
                                                                   {"endash", "\x96"},
                                                                   {"emdash", "\x97"},
                                                                   {"lquote", "\x91"},
                                                                   {"rquote", "\x92"},
                                                                   {"ldblquote", "\x93"},
                                                                   {"rdblquote", "\x94"},
                                                                   {"bullet", "\x95"}};

class trich_reader {
 public:
  explicit trich_reader(std::string_view file) : rest_(file) {}

  std::string text() && {
    while (!rest_.empty() && !groups_.empty()) {
      const char c = take(1).front();
      if (c == '{') groups_.push_back(groups_.back());
      else if (c == '}') groups_.pop_back();
      else if (c == '\\') read_control();
      else if (c != '\r' && c != '\n') put({&c, 1});
    }
    return std::move(text_);
  }

 private:
  struct tgroup {
    bool is_aside = false;
    int stand_ins = 1;  // characters behind a Unicode one, for readers that don't know it
  };

  std::string_view take(std::size_t count) {
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(taken.size());
    return taken;
  }

  void put(std::string_view text) {
    if (passed_over_ > 0) --passed_over_;
    else if (!groups_.back().is_aside) text_ += text;
  }
  void put_code(char32_t code) {
    const char byte = codepage_byte(code);
    put({&byte, 1});
  }

  void read_control() {
    const std::size_t letters = rest_.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    const std::string_view word = take(std::max<std::size_t>(letters, 1));
    int number = 0;
    if (letters > 0) {
      number = text_to_int(take(rest_.find_first_not_of("0123456789", rest_.starts_with('-')))).value_or(0);
      take(rest_.starts_with(' '));
    }
    if (word == "'")
      put_code(code_point(static_cast<char>(text_to_int(std::string("$").append(take(2))).value_or('?'))));
    if (word == "uc") groups_.back().stand_ins = number;
    if (word == "bin") take(std::max(number, 0));
    if (word == "u") {
      put_code(number & 0xFFFF);
      passed_over_ = groups_.back().stand_ins;
    }
    if (std::ranges::count(aside, word) > 0) groups_.back().is_aside = true;
    for (const auto& [name, sign] : signs)
      if (name == word) put(sign);
  }

  std::string_view rest_;
  std::string text_;
  std::vector<tgroup> groups_{1};
  int passed_over_ = 0;
};

}  // namespace

std::string to_rich_text(std::string_view text, std::string_view face, int points) {
  std::string file = "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0 ";
  append_escaped(file, face);
  file.append(";}}\r\n\\f0\\fs").append(int_to_str(2 * points)).append(" ");
  append_escaped(file, text);
  return file + "}\r\n";
}

std::string from_rich_text(std::string_view file) {
  return file.starts_with("{\\rtf") ? trich_reader(file.substr(1)).text() : std::string(file);
}

}  // namespace kv
