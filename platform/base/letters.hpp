#pragma once
// Names are compared without regard to letter case, accented letters included, whatever the locale.
#include <string>
#include <string_view>

namespace kv {

// The small letter of a capital one that Windows-1252 has; everything else as it is.
constexpr char32_t lower_letter(char32_t code) {
  if ((code >= 'A' && code <= 'Z') || (code >= 0xC0 && code <= 0xDE && code != 0xD7)) return code + 0x20;
  if (code == 0x152 || code == 0x160 || code == 0x17D) return code + 1;  // Œ Š Ž
  return code == 0x178 ? 0xFF : code;                                    // Ÿ
}

// Whether two texts in Windows-1252 are the same name.
bool same_name(std::string_view a, std::string_view b);

// Names on disks that once were written elsewhere may be Windows-1252.
bool is_utf8(std::string_view name);
// What two names that differ only in letter case or in their encoding have in common.
std::u32string common_form(std::string_view name);

}  // namespace kv
