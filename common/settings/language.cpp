#include "common/settings/language.hpp"

#include "common/settings/first_start.hpp"
#include "common/settings/registry.hpp"

#include <array>
#include <cstdlib>

namespace kv {

namespace {

tidioma desktop_language() {
  for (const char* variable : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || *value == 0) continue;
    const std::string_view code = std::string_view(value).substr(0, std::string_view(value).find_first_of("_.:@"));
    return code == "pt" ? portugues : code == "es" ? espanhol : code == "fr" ? frances : ingles;
  }
  return ingles;
}

}  // namespace

tidioma read_language() {
  int language =
      open_registry_key(tsettings_root::user, settings_base, "Ambiente", false).read_int("idioma", last_idioma);
  if (language < 0 || language >= last_idioma)
    language = open_registry_key(tsettings_root::machine, settings_base, "", false).read_int("idioma", portugues);
  return language < 0 || language >= last_idioma ? portugues : static_cast<tidioma>(language);
}

void take_desktop_language() {
  tregistry_key machine = open_registry_key(tsettings_root::machine, settings_base, "", true);
  if (machine.read_bool(posts_installed, false) || machine.read_int("idioma", last_idioma) != last_idioma) return;
  machine.write_int("idioma", desktop_language());
}

std::string_view language_code(tidioma language) {
  constexpr std::array<std::string_view, last_idioma> codes = {"po", "en", "es", "fr"};
  return language < last_idioma ? codes[language] : "";
}

}  // namespace kv
