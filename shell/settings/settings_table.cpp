#include "shell/settings/settings_table.hpp"

#include "common/settings/registry.hpp"

#include <cmath>
#include <map>
#include <utility>

namespace kv {

namespace {

struct tblock {
  std::string key;
  std::function<tstored_values(tmain_window&)> values;
  std::map<std::string, tsetting> known;
};

std::vector<tblock>& blocks() {
  static std::vector<tblock> all;
  return all;
}

std::string whole_key(std::string_view key) { return std::string(settings_base).append("\\").append(key); }

template <class Real>
tstored_value stored_real(const std::string& name, Real& variable) {
  return {name,
          [name, &variable](const tregistry_key& key) {
            const double value = key.read_real(name, variable);
            if (std::abs(value) <= std::numeric_limits<Real>::max()) variable = static_cast<Real>(value);
          },
          [&variable] { return tsetting(double{variable}); }};
}

}  // namespace

namespace stored {

tstored_value flag(std::string name, bool& variable) {
  return {name, [name, &variable](const tregistry_key& key) { variable = key.read_bool(name, variable); },
          [&variable] { return tsetting(variable ? 1 : 0); }};
}

tstored_value real(std::string name, double& variable) { return stored_real(name, variable); }
tstored_value real(std::string name, float& variable) { return stored_real(name, variable); }

tstored_value text(std::string name, std::string& variable, std::size_t longest) {
  return {name,
          [name, &variable, longest](const tregistry_key& key) {
            variable = key.read_string(name, variable).substr(0, longest);
          },
          [&variable] { return tsetting(std::string_view(variable)); }};
}

tstored_value whole(std::string name, std::function<int()> get, std::function<void(int)> put, tlimits limits) {
  return {name,
          [name, get, put = std::move(put), limits](const tregistry_key& key) {
            const int value = key.read_int(name, get());
            if (value >= limits.minimum && value <= limits.maximum) put(value);
          },
          [get] { return tsetting(get()); }};
}

}  // namespace stored

void read_settings(std::string_view key, const tstored_values& values) {
  const tregistry_key opened = open_registry_key(tsettings_root::user, settings_base, key, false);
  for (const tstored_value& value : values) value.read(opened);
}

void write_settings(std::string_view key, const tstored_values& values) {
  for (const tstored_value& value : values)
    write_setting(tsettings_root::user, whole_key(key), value.name, value.now());
}

tsettings_block::tsettings_block(std::string_view key, std::function<tstored_values(tmain_window&)> values) {
  blocks().push_back({std::string(key), std::move(values), {}});
}

void read_settings_blocks(tmain_window& main) {
  for (tblock& block : blocks()) {
    const tstored_values values = block.values(main);
    for (const tstored_value& value : values)
      block.known[value.name] = read_setting(tsettings_root::user, whole_key(block.key), value.name);
    read_settings(block.key, values);
  }
}

void write_settings_blocks(tmain_window& main) {
  std::vector<tblock> written = blocks();
  std::vector<tnamed_setting> changed;
  for (tblock& block : written)
    for (const tstored_value& value : block.values(main)) {
      tsetting& known = block.known[value.name];
      if (const tsetting now = value.now(); now != known)
        changed.push_back({whole_key(block.key), value.name, known = now});
    }
  if (write_user_settings(changed) == 0) blocks() = std::move(written);
}

}  // namespace kv
