#include "cam/wire/technology_table.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

namespace kv {

namespace {

// In the order of the file, each with its unit where it is a real.
void main_keys(auto& t, double unit, auto& key) {
  key("diam", t.wire_diameter, unit);
  key("afas", t.table.withdrawal, unit);
  key("srap", t.fast_exit);
  key("rsus", t.support_finish);
  key("pdes", t.stop_after_main_cut);
  key("scav", t.no_core);
  key("ntec", t.file_name);
  key("teci", t.entry_technology);
}

void pass_keys(auto& pass, const std::string& number, double unit, auto& key) {
  key("ava" + number, pass.feed, 1);
  key("cmp" + number, pass.comp_value, unit);
  key("num" + number, pass.comp_register);
  key("tec" + number, pass.technology);
}

// What is missing leaves its variable alone.
struct tkey_reader {
  const tini& table;
  std::string_view section;

  void operator()(const std::string& key, double& value, double unit) const {
    constexpr std::size_t longest_number = 28;
    const std::string text = table.text(section, key, real_to_str(value, 6));
    value = text.size() > longest_number ? 0 : read_real(text).value_or(0) * unit;
  }
  void operator()(const std::string& key, int& value) const { value = table.number(section, key, value); }
  void operator()(const std::string& key, bool& value) const { value = table.number(section, key, value) != 0; }
  void operator()(const std::string& key, std::string& value) const {
    value = table.text(section, key).substr(0, tedm_technology::longest_file_name);
  }
};

struct tkey_writer {
  tini& table;
  std::string_view section;

  void operator()(const std::string& key, double value, double unit) const {
    table.set(section, key, real_to_str(value / unit, 6));
  }
  void operator()(const std::string& key, int value) const { table.set(section, key, int_to_str(value)); }
  void operator()(const std::string& key, const std::string& value) const { table.set(section, key, value); }
};

}  // namespace

ttechnology_sheet sheet_of(const tedm_technology& technology) {
  ttechnology_sheet sheet{technology};
  for (std::size_t pass = 1; pass < sheet.used.size(); ++pass) sheet.used[pass] = pass < technology.table.count;
  return sheet;
}

tedm_technology technology_of(const ttechnology_sheet& sheet) {
  tedm_technology technology = sheet.technology;
  for (std::uint8_t pass = 0; pass < sheet.used.size(); ++pass)
    if (sheet.used[pass]) technology.table.count = static_cast<std::uint8_t>(pass + 1);
  technology.file_name = technology.file_name.substr(0, tedm_technology::longest_file_name);
  return technology;
}

void read_edm_technology(const tini& table, std::string_view name, double unit, ttechnology_sheet& sheet) {
  const tkey_reader read{table, name};
  sheet = {{.table = {.side = sheet.technology.table.side, .die = sheet.technology.table.die}}};
  main_keys(sheet.technology, unit, read);
  for (int pass = 0; pass < twire_pass::most_passes; ++pass) {
    if (pass > 0) read("val" + int_to_str(pass), sheet.used[pass]);
    if (sheet.used[pass]) pass_keys(sheet.technology.table.passes[pass], int_to_str(pass), unit, read);
  }
}

void write_edm_technology(tini& table, std::string_view name, double unit, const ttechnology_sheet& sheet) {
  const tkey_writer write{table, name};
  const auto erase = [&](const std::string& key, const auto&...) { table.erase(name, key); };
  main_keys(sheet.technology, unit, write);
  for (int pass = 0; pass < twire_pass::most_passes; ++pass) {
    const tedm_pass_entry& entry = sheet.technology.table.passes[pass];
    if (pass > 0) write("val" + int_to_str(pass), sheet.used[pass]);
    if (sheet.used[pass]) pass_keys(entry, int_to_str(pass), unit, write);
    else pass_keys(entry, int_to_str(pass), unit, erase);
  }
}

}  // namespace kv
