#include "companions/editor/window/editor_settings.hpp"

#include "common/settings/registry.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

#include <algorithm>
#include <cstdlib>

namespace kv {
namespace {

constexpr int regular = 400, bold = 700, largest_height = 500;

tregistry_key section(std::string_view name, bool writable) {
  return open_registry_key(tsettings_root::user, settings_base, std::string("Editor\\").append(name), writable);
}

// All numbers are stored as texts.
int read_number(const tregistry_key& key, std::string_view name, int otherwise) {
  return text_to_int(key.read_string(name)).value_or(otherwise);
}

template <class Settings, class Visit>
void for_numbers(Settings& settings, Visit number) {
  number("opcoes", "color", settings.look.background);
  number("opcoes", "barraFerramentas", settings.tool_bar);
  number("opcoes", "barraStatus", settings.status_bar);
  number("opcoes", "nomeCompleto", settings.full_name);
  number("opcoes", "modoEdicao", settings.control_keys);
  number("fonte", "color", settings.look.text);
  number("fonte", "charset", settings.charset);
  number("fonte", "pitch", settings.pitch);
  number("fonte", "fsItalicStyle", settings.look.font.italic);
  number("fonte", "fsUnderlineStyle", settings.look.font.underlined);
  number("fonte", "fsStrikeOutStyle", settings.look.font.struck_out);
  number("fonte", "height", settings.look.font.height);
}

}  // namespace

int teditor_settings::points() const { return (std::abs(look.font.height) * 3 + 2) / 4; }

teditor_settings load_editor_settings() {
  teditor_settings settings;
  // A stored height goes before the size.
  if (const int points = read_number(section("fonte", false), "size", 0); points > 0 && points <= largest_height)
    settings.look.font.height = -(points * 4 + 1) / 3;
  for_numbers(settings, []<class T>(const char* in, const char* name, T& value) {
    value = static_cast<T>(read_number(section(in, false), name, static_cast<int>(value)));
  });
  tfont& font = settings.look.font;
  if (font.height == 0 || font.height < -largest_height || font.height > largest_height)
    font.height = teditor_settings{}.look.font.height;
  font.face = section("fonte", false).read_string("name", font.face);
  font.weight = read_number(section("fonte", false), "fsBoldStyle", 0) != 0 ? bold : regular;

  const tregistry_key files = section("arquivos", false);
  const int count = std::min(read_number(files, "qtde", 0), static_cast<int>(trecent_names::most));
  for (int i = 1; i <= count; ++i) settings.recent.names.push_back(files.read_path(int_to_str(i)).native());
  return settings;
}

void save_editor_settings(const teditor_settings& settings) {
  const auto write = [](const char* in, const char* name, std::int64_t value) {
    section(in, true).write_string(name, int_to_str(value));
  };
  for_numbers(settings, write);
  section("fonte", true).write_string("name", settings.look.font.face);
  write("fonte", "size", settings.points());
  write("fonte", "fsBoldStyle", settings.look.font.weight > (regular + bold) / 2);

  std::vector<std::string> names = settings.recent.names;
  write("arquivos", "qtde", std::ssize(names));
  names.resize(trecent_names::most);
  for (int i = 1; i <= std::ssize(names); ++i) section("arquivos", true).write_path(int_to_str(i), tpath(names[i - 1]));
}

}  // namespace kv
