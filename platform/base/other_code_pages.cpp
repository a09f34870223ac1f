#include "platform/base/other_code_pages.hpp"

#include "platform/base/codepage.hpp"

#include <iconv.h>

namespace kv {

std::string from_code_page(int page, std::string_view text) {
  std::string source(text);
  if (page == 1252) return source;
  constexpr std::size_t longest_sign = 4;
  std::string utf8(longest_sign * (text.size() + 1), '\0');
  const iconv_t converter = iconv_open("UTF-8", ("CP" + std::to_string(page)).c_str());
  if (converter == reinterpret_cast<iconv_t>(-1)) return source;

  char* from = source.data();
  char* to = utf8.data();
  std::size_t left = source.size(), room = utf8.size();
  while (iconv(converter, &from, &left, &to, &room) == static_cast<std::size_t>(-1) && left > 0 && room > 0) {
    *to++ = '?';
    --room;
    ++from;
    --left;
  }
  iconv(converter, nullptr, nullptr, &to, &room);  // a letter that waited for its accent
  iconv_close(converter);
  utf8.resize(utf8.size() - room);
  return from_utf8(utf8);
}

}  // namespace kv
