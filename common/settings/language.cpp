#include "common/settings/language.hpp"

#include "common/settings/registry.hpp"

#include <array>

namespace kv {

tidioma read_language() {
  int language =
      open_registry_key(tsettings_root::user, settings_base, "Ambiente", false).read_int("idioma", last_idioma);
  if (language < 0 || language >= last_idioma)
    language = open_registry_key(tsettings_root::machine, settings_base, "", false).read_int("idioma", portugues);
  return language < 0 || language >= last_idioma ? portugues : static_cast<tidioma>(language);
}

std::string_view language_code(tidioma language) {
  constexpr std::array<std::string_view, last_idioma> codes = {"po", "en", "es", "fr"};
  return language < last_idioma ? codes[language] : "";
}

}  // namespace kv
