// Gives the system the desktop's language, unless it has been given one: ./run does this in the place of a set-up.
#include "common/settings/language.hpp"
#include "platform/base/settings.hpp"

#include <cstdlib>
#include <string_view>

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
}  // namespace kv

int main() {
  using namespace kv;
  if (!read_setting(tsettings_root::machine, settings_base, "idioma").empty()) return 0;
  return write_setting(tsettings_root::machine, settings_base, "idioma", tsetting(std::int32_t{desktop_language()})) !=
         0;
}
