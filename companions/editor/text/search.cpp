#include "companions/editor/text/search.hpp"

#include "platform/base/codepage.hpp"
#include "platform/base/letters.hpp"

namespace kv {
namespace {

constexpr std::size_t none = std::string_view::npos;

char32_t folded(char c) { return lower_letter(code_point(c)); }

bool is_digit(char c) { return c >= '0' && c <= '9'; }

// A point between two digits belongs to their number. Nothing stands before the text and behind it.
bool is_in_word(std::string_view text, std::size_t at) {
  if (at >= text.size()) return false;
  if (text[at] == '.') return at > 0 && is_digit(text[at - 1]) && at + 1 < text.size() && is_digit(text[at + 1]);
  const char32_t code = folded(text[at]);
  return (code >= '0' && code <= '9') || (code >= 'a' && code <= 'z') || (code >= 0xDF && code < 0x180 && code != 0xF7);
}

bool matches(std::string_view text, std::size_t at, const tsearch& search) {
  const std::string_view here = text.substr(at, search.wanted.size());
  if (search.match_case ? here != search.wanted : !std::ranges::equal(here, search.wanted, {}, folded, folded))
    return false;
  return !search.whole_word || (!is_in_word(text, at - 1) && !is_in_word(text, at + here.size()));
}

std::size_t first_from(std::string_view text, std::size_t from, const tsearch& search) {
  for (std::size_t at = from; !search.wanted.empty() && at + search.wanted.size() <= text.size(); ++at)
    if (matches(text, at, search)) return at;
  return none;
}

std::size_t last_before(std::string_view text, std::size_t limit, const tsearch& search) {
  for (std::size_t end = limit; !search.wanted.empty() && end >= search.wanted.size(); --end)
    if (matches(text, end - search.wanted.size(), search)) return end - search.wanted.size();
  return none;
}

bool select_match(tedited_text& text, std::size_t at, const tsearch& search) {
  if (at != none) text.select(at, at + search.wanted.size());
  return at != none;
}

}  // namespace

bool find_next(tedited_text& text, const tsearch& search) {
  const std::size_t start = text.selection_start();
  return select_match(text,
                      search.upward ? last_before(text.bytes(), start, search)
                                    : first_from(text.bytes(), start + !text.selected().empty(), search),
                      search);
}

bool replace_or_find(tedited_text& text, const tsearch& search, std::string_view replacement) {
  const std::size_t start = text.selection_start();
  const bool selects_match = text.selected().size() == search.wanted.size() && matches(text.bytes(), start, search);
  if (!selects_match) return select_match(text, first_from(text.bytes(), start, search), search);
  text.insert(replacement);
  return true;
}

int replace_all(tedited_text& text, const tsearch& search, std::string_view replacement) {
  const std::string_view old = text.bytes();
  const std::size_t first = first_from(old, 0, search);
  std::size_t done = first;
  std::string changed;
  int count = 0;
  for (std::size_t at = first; at != none; at = first_from(old, done, search), ++count) {
    changed.append(old.substr(done, at - done)).append(replacement);
    done = at + search.wanted.size();
  }
  if (count > 0) text.replace(first, done, changed);
  return count;
}

}  // namespace kv
