#include "post/wire/job_script/machine_data.hpp"

#include "common/geometry/scalar.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/engine/number_text.hpp"

#include <algorithm>
#include <cstddef>

namespace kv {
namespace {

constexpr std::size_t longest_value = 39, longest_name = 20, longest_tuples = 255;
constexpr int most_models = 20, most_materials = 50, most_wires = 99, highest_register = 99;

// Takes what stands before the first comma, and the comma, off the text.
std::string_view take_field(std::string_view& text) {
  std::string_view field = text.substr(0, text.find(','));
  text.remove_prefix(std::min(field.size() + 1, text.size()));
  return field;
}

std::string name_of(std::string_view field) { return std::string(field.substr(0, longest_name)); }

// The values of the keys PREFIX1, PREFIX2 ... up to the first that is missing.
std::vector<std::string> numbered_values(const tini& ini, std::string_view section, std::string_view prefix, int digits,
                                         int most) {
  std::vector<std::string> values;
  for (int number = 1; number <= most; ++number) {
    std::string key(prefix);
    append_integer(key, number, digits);
    std::string value = ini.text(section, key).substr(0, longest_value);
    if (value.empty()) break;
    values.push_back(value);
  }
  return values;
}

// Tuples of lowest height, highest height, Ra, Tkm and Te; the last one stands for all other heights.
std::optional<tsurface_quality> find_quality(std::string_view tuples, double height) {
  constexpr double missing = -1, slack = 0.01;
  auto take = [&] { return read_real(take_field(tuples)).value_or(missing); };
  for (;;) {
    const double lowest = take(), highest = take();
    const tsurface_quality quality{.ra = take(), .tkm = take(), .te = take()};
    const bool fits = lowest <= height + slack && highest >= height - slack;
    if (!fits && !tuples.empty() && lowest >= 0 && highest >= 0) continue;
    if (quality.ra == missing || quality.tkm == missing || quality.te == missing) return {};
    return quality;
  }
}

}  // namespace

std::vector<std::string> read_script_models(const tini& ini) {
  std::vector<std::string> models = numbered_values(ini, "Modelo", "mod", 2, most_models);
  for (std::string& model : models) model = name_of(model);
  return models;
}

std::vector<tscript_material> read_script_materials(const tini& ini, std::string_view language_code) {
  std::vector<tscript_material> materials;
  const std::string section = std::string("Material-").append(language_code);
  for (std::string_view value : numbered_values(ini, section, "mat", 2, most_materials))
    materials.push_back({.name = name_of(take_field(value)), .code = name_of(value)});
  return materials;
}

std::vector<tscript_wire> read_script_wires(const tini& ini) {
  std::vector<tscript_wire> wires;
  for (std::string_view value : numbered_values(ini, "Fio", "fio", 2, most_wires))
    wires.push_back({.name = name_of(take_field(value)), .steepest = deg_to_rad(read_real(value).value_or(0))});
  return wires;
}

std::map<int, float> read_script_clearances(const tini& ini) {
  std::map<int, float> clearances;
  for (std::string_view value : numbered_values(ini, "Folga", "", 0, highest_register)) {
    const int number = text_to_int(take_field(value)).value_or(0);
    const std::optional<double> clearance = read_real(value);
    if (clearance && number >= 1 && number <= highest_register) clearances[number] = static_cast<float>(*clearance);
  }
  std::erase_if(clearances, [](const auto& entry) { return entry.second == 0; });
  return clearances;
}

void ttechnology_wishes::parse_technology_text(std::string_view name) {
  constexpr double usual_sector = 2;
  const std::string text = upper_str(remove_blanks(name));
  if (text.starts_with("CJ") || text.starts_with("CS")) {
    std::string_view rest = text;
    take_field(rest);
    const double length = read_real(take_field(rest)).value_or(0);
    sector_length = length != 0 ? length : usual_sector;
    return;
  }
  auto behind = [&](char letter, char usual) {
    const std::size_t place = text.find(letter);
    return place == std::string::npos ? usual : text[place + 1];
  };
  const char digit = behind('V', '0');
  *this = {.speed = behind('S', '1') == '1',
           .quality = behind('Q', '0') == '1',
           .variocut = digit >= '0' && digit <= '4' ? digit - '0' : 0};
}

std::optional<tsurface_quality> select_quality(const tini& ini, std::string_view machine,
                                               const ttechnology_wishes& wishes, int cuts, double height) {
  auto state = [](bool on) { return on ? "on" : "off"; };
  for (const bool variocut : {wishes.variocut != 0, false})
    for (const bool quality : {wishes.quality, !wishes.quality})
      for (const bool speed : {wishes.speed, !wishes.speed}) {
        const std::string section = std::string(machine) + "/Speed=" + state(speed) + "/Quality=" + state(quality) +
                                    "/VARIOCUT=" + state(variocut);
        if (auto found = find_quality(ini.text(section, int_to_str(cuts)).substr(0, longest_tuples), height))
          return found;
      }
  return {};
}

}  // namespace kv
