#include "exchange/dwg/file/fields.hpp"

#include "platform/base/codepage.hpp"
#include "platform/base/other_code_pages.hpp"
#include "platform/base/words.hpp"

namespace kv::dwg {

namespace {

// What a code page lacks is written "\U+20AC".
std::string without_escapes(std::string_view text) {
  constexpr std::string_view escape = "\\U+";
  constexpr std::size_t digits = 4;
  std::string plain;
  while (!text.empty()) {
    const bool escaped = text.starts_with(escape) && text.size() >= escape.size() + digits;
    const auto code = escaped ? number_of<unsigned>(text.substr(escape.size(), digits), 16) : std::nullopt;
    plain += code ? codepage_byte(*code) : text.front();
    text.remove_prefix(code ? escape.size() + digits : 1);
  }
  return plain;
}

}  // namespace

void tfields::end_at(std::uint64_t position) {
  tbits& stream = *this;
  stream = part(stream.position(), position);
  if (version_ >= r2007) texts_ = split_off_texts(stream);
}

std::string tfields::text() {
  const std::string read = version_ >= r2007 ? text_of_units() : text_of_bytes();
  return read.substr(0, read.find('\0'));
}

std::string tfields::text_of_bytes() { return without_escapes(from_code_page(code_page_, bytes(short_number()))); }

std::string tfields::text_of_units() {
  if (!texts_) return {};
  std::string read;
  for (unsigned count = texts_->short_number(); count > 0 && !texts_->failed(); --count) {
    const char32_t unit = texts_->raw_short();
    const bool second_half = unit >= 0xDC00 && unit <= 0xDFFF;
    if (!second_half) read += codepage_byte(unit);
  }
  if (texts_->failed()) fail();
  return read;
}

void tfields::skip_thickness() {
  if (version_ < r2000 || !bit()) real();
}

tpoint3 tfields::normal() { return version_ >= r2000 && bit() ? tpoint3{0, 0, 1} : point(); }

}  // namespace kv::dwg
