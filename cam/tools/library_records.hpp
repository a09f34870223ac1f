#pragma once
// The records of a tool library's files, for the libraries themselves. Byte 0 of each is the key of the tool, or the
// number of the material; cutting data have the latter in byte 1.
#include "cam/tools/library_files.hpp"
#include "common/records/byte_record.hpp"
#include "platform/base/faults.hpp"
#include "platform/files/files.hpp"

#include <algorithm>
#include <bitset>
#include <cstring>

namespace kv {

namespace library_records {

using tmaterial_record = tbyte_record<32>;
inline constexpr std::size_t name_width = 30, material_name_at = 1, tool_key_at = 0, material_at = 1;
inline constexpr std::string_view tools_file = "bib/fergeral", materials_file = "bib/material",
                                  cuttings_file = "bib/fertecno";

template <class Record>
constexpr std::string_view file_of = Record::size > tmaterial_record::size    ? tools_file
                                     : Record::size == tmaterial_record::size ? materials_file
                                                                              : cuttings_file;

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

template <class Cutting>
int cutting_position(const std::vector<Cutting>& cuttings, std::uint8_t tool_key, std::uint8_t material) {
  auto is_pair = [&](const Cutting& record) {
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

}  // namespace library_records

template <class Record>
std::vector<Record> tlibrary_files::read() {
  std::string bytes;
  if (status == 0) status = read_whole_file(file_to_read(library_records::file_of<Record>), bytes);
  if (status == 0) status = check_size(bytes.size(), Record::size);
  return status == 0 ? library_records::records_of<Record>(bytes) : std::vector<Record>{};
}

template <class Record, class Change>
void tlibrary_files::change(Change change_records) {
  const tpath file = status == 0 ? file_to_write(library_records::file_of<Record>) : tpath{};
  if (status != 0) return;
  int refused = 0;
  status = change_whole_file(file, tlinks::followed, [&](std::string& bytes) {
    std::vector<Record> records = library_records::records_of<Record>(bytes);
    refused = check_size(bytes.size(), Record::size);
    if (refused == 0) refused = change_records(records);
    if (refused != 0) return;
    bytes.clear();
    for (const Record& record : records) bytes.append(record.bytes.begin(), record.bytes.end());
  });
  if (status == 0) status = refused;
}

// The cutting data go first: left behind, they would pass to whatever gets the key next.
template <class Record, class Cutting>
void tlibrary_files::remove(const tlibrary_place& place, std::size_t key_in_cutting_data) {
  using namespace library_records;
  if (place.position == 0) return;
  change<Cutting>([&](std::vector<Cutting>& cuttings) {
    std::erase_if(cuttings, [&](const Cutting& record) {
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

template <class Cutting>
void tlibrary_files::store_cutting_record(const Cutting& record) {
  using namespace library_records;
  change<Cutting>([&](std::vector<Cutting>& cuttings) {
    const int position = cutting_position(cuttings, record.bytes[tool_key_at], record.bytes[material_at]);
    (position != 0 ? cuttings[position - 1] : cuttings.emplace_back()) = record;
    return 0;
  });
}

}  // namespace kv
