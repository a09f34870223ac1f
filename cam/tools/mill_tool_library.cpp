#include "cam/tools/mill_tool_library.hpp"

#include "platform/base/files.hpp"
#include "platform/base/program.hpp"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <utility>

namespace kv {

namespace {

using ttools = std::vector<tmill_tool_record>;
using tmaterials = std::vector<tmill_material_record>;
using tcuttings = std::vector<tmill_cutting_record>;

template <class Record>
constexpr std::string_view file_name = Record::size == tmill_tool_record::size       ? "bib/fergeral.fre"
                                       : Record::size == tmill_material_record::size ? "bib/material.fre"
                                                                                     : "bib/fertecno.fre";
constexpr std::size_t name_width = 30, material_name_at = 1, tool_key_at = 0, material_at = 1;

// A torn record at the end is none.
template <class Record>
std::vector<Record> records_of(std::string_view bytes) {
  std::vector<Record> records(bytes.size() / Record::size);
  for (std::size_t i = 0; i < records.size(); ++i)
    std::memcpy(records[i].bytes.data(), bytes.data() + i * Record::size, Record::size);
  return records;
}

template <class Record, class Match>
tlibrary_place place_of(const std::vector<Record>& records, Match match) {
  const auto found = std::ranges::find_if(records, match);
  if (found == records.end()) return {};
  return {static_cast<int>(found - records.begin()) + 1, found->bytes[0]};
}

tlibrary_place tool_place(const ttools& tools, std::string_view name, tferfre kind) {
  return place_of(tools, [&](const tmill_tool_record& record) {
    const tmill_tool_data data = tool_data(record);
    return data.kind == kind && data.name == name.substr(0, name_width);
  });
}

tlibrary_place material_place(const tmaterials& materials, std::string_view name) {
  return place_of(materials, [&](const tmill_material_record& record) {
    return record.text(material_name_at, name_width) == name.substr(0, name_width);
  });
}

int cutting_position(const tcuttings& cuttings, std::uint8_t tool_key, std::uint8_t material) {
  auto is_pair = [&](const tmill_cutting_record& record) {
    return record.bytes[tool_key_at] == tool_key && record.bytes[material_at] == material;
  };
  return place_of(cuttings, is_pair).position;
}

template <class Record>
int append_with_free_key(std::vector<Record>& records, Record record) {
  constexpr std::size_t most = 255;
  if (records.size() >= most) return fault::no_memory;
  std::bitset<most + 1> used;
  for (const Record& known : records) used.set(known.bytes[0]);
  record.bytes[0] = 1;
  while (used.test(record.bytes[0])) ++record.bytes[0];
  records.push_back(record);
  return 0;
}

}  // namespace

// --- the files

tpath tmill_tool_library::file_to_read(std::string_view name) const {
  return folder_.empty() ? program_file(name) : find_path(folder_ / name);
}

tpath tmill_tool_library::file_to_write(std::string_view name) {
  tpath file = file_to_read(name);
  status = folder_.empty() ? writable_program_file(name, file) : make_folder(file.folder());
  return file;
}

// These two do nothing after an earlier step of the call has failed.
template <class Record>
std::vector<Record> tmill_tool_library::read() {
  std::string bytes;
  if (status == 0) status = read_whole_file(file_to_read(file_name<Record>), bytes);
  return status == 0 ? records_of<Record>(bytes) : std::vector<Record>{};
}

template <class Record, class Change>
void tmill_tool_library::change(Change change_records) {
  const tpath file = status == 0 ? file_to_write(file_name<Record>) : tpath{};
  if (status != 0) return;
  int refused = 0;
  status = change_whole_file(file, [&](std::string& bytes) {
    std::vector<Record> records = records_of<Record>(bytes);
    refused = change_records(records);
    if (refused != 0) return;
    bytes.clear();
    for (const Record& record : records) bytes.append(record.bytes.begin(), record.bytes.end());
  });
  if (status == 0) status = refused;
}

// The cutting data go first: left behind, they would pass to whatever gets the key next.
template <class Record>
void tmill_tool_library::remove(const tlibrary_place& place, std::size_t key_in_cutting_data) {
  if (place.position == 0) return;
  change<tmill_cutting_record>([&](tcuttings& cuttings) {
    std::erase_if(cuttings, [&](const tmill_cutting_record& record) {
      const bool deleted = record.bytes[tool_key_at] == 0 && record.bytes[material_at] == 0;
      return deleted || record.bytes[key_in_cutting_data] == place.key;
    });
    return 0;
  });
  change<Record>([&](std::vector<Record>& records) {
    const bool still_there = place.position <= std::ssize(records) && records[place.position - 1].bytes[0] == place.key;
    if (!still_there) return fault::file_in_use;
    records.erase(records.begin() + place.position - 1);
    return 0;
  });
}

tmill_tool_library::tmill_tool_library(tpath folder) : folder_(std::move(folder)) {
  for (const std::string_view name :
       {file_name<tmill_tool_record>, file_name<tmill_cutting_record>, file_name<tmill_material_record>}) {
    if (status != 0 || file_exists(file_to_read(name))) continue;
    const tpath file = file_to_write(name);
    if (status != 0) continue;
    tfile_replacement empty(file);
    if (!empty.old_file().is_open()) status = empty.commit();
    if (status == fault::file_exists) status = 0;  // another program was faster
  }
}

// --- tools

std::vector<std::string> tmill_tool_library::tool_names(const ttool_filter& filter) {
  constexpr double tolerance = 0.01;
  const double most = filter.most_diameter != 0 ? filter.most_diameter : 1e37;
  status = 0;
  std::vector<std::string> names;
  for (const tmill_tool_record& record : read<tmill_tool_record>()) {
    const tmill_tool_data data = tool_data(record);
    if (data.kind == filter.kind && data.diameter + tolerance >= filter.least_diameter &&
        data.diameter - tolerance <= most)
      names.emplace_back(data.name.view());
  }
  return names;
}

int tmill_tool_library::count_tools(const ttool_filter& filter) { return static_cast<int>(tool_names(filter).size()); }

std::string tmill_tool_library::nth_tool_name(const ttool_filter& filter, int n) {
  const std::vector<std::string> names = tool_names(filter);
  return n >= 1 && n <= std::ssize(names) ? names[n - 1] : "";
}

tlibrary_place tmill_tool_library::find_tool(std::string_view name, tferfre kind) {
  status = 0;
  return tool_place(read<tmill_tool_record>(), name, kind);
}

tmill_tool tmill_tool_library::get_tool(std::string_view name, tferfre kind, std::string_view material) {
  status = 0;
  const ttools tools = read<tmill_tool_record>();
  const auto [position, key] = tool_place(tools, name, kind);
  if (position == 0) return {};
  const std::uint8_t number = material_number(material);
  return {tool_data(tools[position - 1]), key != 0 && number != 0 ? read_cutting_data(key, number) : tcutting_data{}};
}

void tmill_tool_library::add_tool(const tmill_tool_data& data) {
  status = 0;
  change<tmill_tool_record>([&](ttools& tools) {
    if (tool_place(tools, data.name, data.kind).position != 0) return fault::name_taken;
    return append_with_free_key(tools, tool_record(0, data));
  });
}

void tmill_tool_library::update_tool(const tmill_tool_data& data) {
  status = 0;
  change<tmill_tool_record>([&](ttools& tools) {
    const auto [position, key] = tool_place(tools, data.name, data.kind);
    if (position != 0) tools[position - 1] = tool_record(key, data);
    return 0;
  });
}

bool tmill_tool_library::rename_tool(tferfre kind, std::string_view name, std::string_view new_name) {
  status = 0;
  bool found = false;
  change<tmill_tool_record>([&](ttools& tools) {
    const auto [position, key] = tool_place(tools, name, kind);
    found = position != 0;
    if (!found) return 0;
    if (const int other = tool_place(tools, new_name, kind).position; other != 0 && other != position)
      return fault::name_taken;
    tmill_tool_data data = tool_data(tools[position - 1]);
    data.name = new_name;
    tools[position - 1] = tool_record(key, data);
    return 0;
  });
  return found && status == 0;
}

void tmill_tool_library::delete_tool(tferfre kind, std::string_view name) {
  remove<tmill_tool_record>(find_tool(name, kind), tool_key_at);
}

// --- materials

int tmill_tool_library::material_count() {
  status = 0;
  return static_cast<int>(read<tmill_material_record>().size());
}

std::string tmill_tool_library::material_name(int position) {
  status = 0;
  const tmaterials materials = read<tmill_material_record>();
  if (position < 1 || position > std::ssize(materials)) return {};
  return materials[position - 1].text(material_name_at, name_width);
}

tlibrary_place tmill_tool_library::find_material(std::string_view name) {
  status = 0;
  return material_place(read<tmill_material_record>(), name);
}

void tmill_tool_library::add_material(std::string_view name) {
  status = 0;
  change<tmill_material_record>([&](tmaterials& materials) {
    if (material_place(materials, name).position != 0) return fault::name_taken;
    tmill_material_record record;
    record.put_text(material_name_at, name_width, name);
    return append_with_free_key(materials, record);
  });
}

bool tmill_tool_library::rename_material(std::string_view name, std::string_view new_name) {
  status = 0;
  bool found = false;
  change<tmill_material_record>([&](tmaterials& materials) {
    const int position = material_place(materials, name).position, other = material_place(materials, new_name).position;
    found = position != 0;
    if (found && other != 0 && other != position) return fault::name_taken;
    if (found) materials[position - 1].put_text(material_name_at, name_width, new_name);
    return 0;
  });
  return found && status == 0;
}

void tmill_tool_library::delete_material(std::string_view name) {
  remove<tmill_material_record>(find_material(name), material_at);
}

// --- cutting data

void tmill_tool_library::store_cutting_data(const tcutting_data& data, std::string_view material, std::string_view tool,
                                            tferfre kind) {
  const std::uint8_t key = find_tool(tool, kind).key, number = key != 0 ? material_number(material) : 0;
  if (number == 0) return;
  change<tmill_cutting_record>([&](tcuttings& cuttings) {
    const int position = cutting_position(cuttings, key, number);
    (position != 0 ? cuttings[position - 1] : cuttings.emplace_back()) = cutting_record(key, number, kind, data);
    return 0;
  });
}

tcutting_data tmill_tool_library::read_cutting_data(std::uint8_t tool_key, std::uint8_t material) {
  status = 0;
  const ttools tools = read<tmill_tool_record>();
  const int tool =
      place_of(tools, [&](const tmill_tool_record& record) { return record.bytes[0] == tool_key; }).position;
  const tcuttings cuttings = read<tmill_cutting_record>();
  const int position = cutting_position(cuttings, tool_key, material);
  if (tool == 0 || position == 0) return {};
  return cutting_data(cuttings[position - 1], tool_data(tools[tool - 1]).kind);
}

}  // namespace kv
