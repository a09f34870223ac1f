#include "shell/settings/settings_table.hpp"

#include "common/settings/registry.hpp"

#include <cmath>
#include <utility>

namespace kv {

namespace {

struct tblock {
  std::string key;
  std::function<tstored_values(tmain_window&)> values;
};

std::vector<tblock>& blocks() {
  static std::vector<tblock> all;
  return all;
}

template <class Real>
tstored_value stored_real(const std::string& name, Real& variable) {
  return {[name, &variable](const tregistry_key& key) {
            const double value = key.read_real(name, variable);
            if (std::abs(value) <= std::numeric_limits<Real>::max()) variable = static_cast<Real>(value);
          },
          [name, &variable](tregistry_key& key) { key.write_real(name, variable); }};
}

}  // namespace

namespace stored {

tstored_value flag(std::string name, bool& variable) {
  return {[name, &variable](const tregistry_key& key) { variable = key.read_bool(name, variable); },
          [name, &variable](tregistry_key& key) { key.write_bool(name, variable); }};
}

tstored_value real(std::string name, double& variable) { return stored_real(name, variable); }
tstored_value real(std::string name, float& variable) { return stored_real(name, variable); }

tstored_value text(std::string name, std::string& variable, std::size_t longest) {
  return {[name, &variable, longest](const tregistry_key& key) {
            variable = key.read_string(name, variable).substr(0, longest);
          },
          [name, &variable](tregistry_key& key) { key.write_string(name, variable); }};
}

tstored_value whole(std::string name, std::function<int()> get, std::function<void(int)> put, tlimits limits) {
  return {[name, get, put = std::move(put), limits](const tregistry_key& key) {
            const int value = key.read_int(name, get());
            if (value >= limits.minimum && value <= limits.maximum) put(value);
          },
          [name, get](tregistry_key& key) { key.write_int(name, get()); }};
}

}  // namespace stored

void read_settings(std::string_view key, const tstored_values& values) {
  const tregistry_key opened = open_registry_key(tsettings_root::user, settings_base, key, false);
  for (const tstored_value& value : values) value.read(opened);
}

void write_settings(std::string_view key, const tstored_values& values) {
  tregistry_key opened = open_registry_key(tsettings_root::user, settings_base, key, true);
  for (const tstored_value& value : values) value.write(opened);
}

tsettings_block::tsettings_block(std::string_view key, std::function<tstored_values(tmain_window&)> values) {
  blocks().push_back({std::string(key), std::move(values)});
}

void read_settings_blocks(tmain_window& main) {
  for (const tblock& block : blocks()) read_settings(block.key, block.values(main));
}

void write_settings_blocks(tmain_window& main) {
  for (const tblock& block : blocks()) write_settings(block.key, block.values(main));
}

}  // namespace kv
