#include "post/wire/technology_names.hpp"

#include "common/text/format.hpp"

#include <cstddef>

namespace kv {

std::string technology_on_control(const tini& ini, std::string_view name) {
  constexpr std::size_t longest = 80;
  return ini.text("tec", name, name).substr(0, longest);
}

std::string take_field(std::string& name) {
  std::string field = name.substr(0, name.find(','));
  name.erase(0, field.size() + 1);
  return field;
}

}  // namespace kv
