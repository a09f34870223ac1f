#include "drawing/printing/print_settings.hpp"

#include "common/settings/registry.hpp"
#include "common/text/dates.hpp"
#include "common/text/format.hpp"

#include <algorithm>

namespace kv {

namespace {
constexpr std::size_t longest_text = 255;

struct tstored_margin {
  const char* name;
  int tpage::*margin;
};
constexpr tstored_margin margins[] = {
    {"mesq", &tpage::left}, {"mdir", &tpage::right}, {"msup", &tpage::top}, {"minf", &tpage::bottom}};

tregistry_key settings_key(bool writable) {
  return open_registry_key(tsettings_root::user, settings_base, "Impressao", writable);
}

std::string text_for(char letter, const tprinting_object& object) {
  auto ui_text_of = [&](int number) { return ui_text(object.texts, number); };
  switch (letter) {
    case 'P':
    case 'p':
      return "Sistema Kelvorane";
    case 'N':
      return object.document.text();
    case 'n':
      return lower_str(tpath(object.document.name()).text());
    case 'C':
    case 'c':
      return object.company_name;
    case 'D':
    case 'd':
      return format_date(letter == 'D', {}, ui_text_of);
    case 'T':
    case 't':
      return format_time();
    case '@':
      return "@";
    default:
      return {};
  }
}
}  // namespace

tprint_settings load_print_settings() {
  const tregistry_key key = settings_key(false);
  tprint_settings settings;
  for (const auto& [name, margin] : margins)
    settings.*margin = std::clamp(key.read_int(name, settings.*margin), 0, widest_margin);
  settings.show_margins = key.read_bool("margem", true);
  settings.header = key.read_string("titulo", "@P - @N");
  settings.footer = key.read_string("rodape", "@D");
  settings.colour = key.read_bool("cor", false);
  settings.fit = key.read_bool("ajusta", true);
  return settings;
}

void save_print_settings(const tprint_settings& settings) {
  tregistry_key key = settings_key(true);
  for (const auto& [name, margin] : margins) key.write_int(name, settings.*margin);
  key.write_bool("margem", settings.show_margins);
  key.write_string("titulo", settings.header);
  key.write_string("rodape", settings.footer);
  key.write_bool("cor", settings.colour);
  key.write_bool("ajusta", settings.fit);
}

std::string expand_page_text(const tprinting_object& object, std::string_view page_text) {
  std::string text;
  for (std::size_t at = 0; at < page_text.size(); ++at) {
    if (page_text[at] == '@' && at + 1 < page_text.size()) text += text_for(page_text[++at], object);
    else text += page_text[at];
  }
  return text.substr(0, longest_text);
}

tpage page_to_print(const tprint_settings& settings, const tprinting_object& object) {
  tpage page = settings;
  page.header = expand_page_text(object, settings.header);
  page.footer = expand_page_text(object, settings.footer);
  return page;
}

}  // namespace kv
