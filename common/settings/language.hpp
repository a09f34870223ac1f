#pragma once
// The language that all programs share.
#include <cstdint>
#include <string_view>

namespace kv {

enum tidioma : std::uint8_t { portugues, ingles, espanhol, frances, last_idioma };

// The user's choice, else the installation's, else Portuguese.
tidioma read_language();
// At the first start the installation gets the desktop's language. One that has a language, or whose machines have been
// chosen, keeps what it speaks.
void take_desktop_language();
// "po", "en", "es" or "fr"; empty for any other value.
std::string_view language_code(tidioma language);

}  // namespace kv
