#pragma once
// How pages are printed, and the texts above and below the drawing.
#include "common/translations/ui_texts.hpp"
#include "drawing/display/page.hpp"
#include "platform/files/path.hpp"

#include <string>
#include <string_view>

namespace kv {

// Header and footer are templates; the size of the page comes from the printer and is never stored.
struct tprint_settings : tpage {};
inline constexpr int widest_margin = 100000;
// Stored with the user's settings.
tprint_settings load_print_settings();
void save_print_settings(const tprint_settings&);

// What page texts are made of.
struct tprinting_object {
  tpath document;
  std::string company_name;
  const tui_texts& texts;
};

// The template with each "@" and its letter replaced: P the system, N the document's path, n its name in lower case,
// C the company, D the date and d the short one, T the time; "@@" gives "@". At most 255 characters.
std::string expand_page_text(const tprinting_object&, std::string_view page_text);
tpage page_to_print(const tprint_settings&, const tprinting_object&);

}  // namespace kv
