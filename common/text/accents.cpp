#include "common/text/accents.hpp"

#include <algorithm>

namespace kv {
namespace {

struct taccents {
  unsigned char first, last;
  char letter;
};
constexpr taccents accents[] = {{192, 196, 'A'}, {199, 199, 'C'}, {200, 203, 'E'}, {204, 207, 'I'}, {209, 209, 'N'},
                                {210, 214, 'O'}, {217, 220, 'U'}, {224, 228, 'a'}, {231, 231, 'c'}, {232, 235, 'e'},
                                {236, 239, 'i'}, {241, 241, 'n'}, {242, 246, 'o'}, {249, 252, 'u'}};

}  // namespace

std::string comment_strip_accents(std::string_view text) {
  std::string plain(text);
  for (char& c : plain) {
    auto code = static_cast<unsigned char>(c);
    auto accent = std::ranges::find_if(accents, [&](const taccents& a) { return code >= a.first && code <= a.last; });
    if (accent != std::end(accents)) c = accent->letter;
  }
  return plain;
}

}  // namespace kv
