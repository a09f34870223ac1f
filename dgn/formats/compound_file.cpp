#include "dgn/formats/compound_file.hpp"

#include "platform/base/byte_reader.hpp"
#include "platform/base/codepage.hpp"

#include <algorithm>

namespace kv::dgn {

namespace {

constexpr std::size_t head_size = 512, entry_size = 128, small_sector_size = 64;
constexpr std::uint32_t none = 0xFFFFFFFF;

// Places in the file's head, and in an entry of the directory.
constexpr int sector_shift_at = 30, table_count_at = 44, directory_at = 48, small_limit_at = 56, small_table_at = 60,
              further_tables_at = 68, first_tables_at = 76;
constexpr int name_size = 64, left_at = 68, right_at = 72, child_at = 76, first_sector_at = 116, stream_size_at = 120;

std::uint32_t number_at(std::string_view bytes, std::size_t position) {
  tbyte_reader reader(bytes, position);
  const auto number = reader.read<std::uint32_t>();
  return reader.failed() ? none : number;
}

}  // namespace

bool is_compound_file(std::string_view bytes) { return bytes.starts_with("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"); }

std::string from_utf16(std::string_view bytes) {
  std::string text;
  tbyte_reader reader(bytes);
  while (const auto unit = reader.read<std::uint16_t>()) text += codepage_byte(unit);
  return text;
}

void tcompound_file::tsectors::cut_from(std::string_view all, std::size_t sector_size) {
  bytes = all;
  size = sector_size;
  taken.resize((all.size() + size - 1) / size);
}

std::string_view tcompound_file::tsectors::take(std::uint32_t sector) {
  if (sector >= taken.size() || taken[sector]) return {};
  taken[sector] = true;
  return bytes.substr(sector * size, size);
}

std::string tcompound_file::tsectors::chain(std::uint32_t first, std::size_t most) {
  std::string joined;
  for (std::uint32_t sector = first; joined.size() < most; sector = number_at(table, std::size_t{4} * sector)) {
    const std::string_view more = take(sector);
    joined += more.substr(0, most - joined.size());
    if (more.empty() || more.size() < size) break;
  }
  return joined;
}

tcompound_file::tcompound_file(std::string_view bytes) {
  const auto shift = tbyte_reader(bytes).read_at<std::uint16_t>(sector_shift_at);
  if (shift != 9 && shift != 12) return;
  const std::size_t sector_size = std::size_t{1} << shift;
  if (bytes.size() < sector_size) return;
  const std::string_view head = bytes.substr(0, head_size);
  large_.cut_from(bytes.substr(sector_size), sector_size);
  read_table(head);
  directory_ = large_.chain(number_at(head, directory_at));
  listed_.resize(directory_.size() / entry_size);
  small_limit_ = number_at(head, small_limit_at);
  small_.table = large_.chain(number_at(head, small_table_at));
  small_sectors_ = large_.chain(number_at(entry(0), first_sector_at));
  small_.cut_from(small_sectors_, small_sector_size);
}

// The head lists the first sectors of the table; each further list ends with the sector of the next.
void tcompound_file::read_table(std::string_view head) {
  tbyte_reader list(head, first_tables_at);
  std::uint32_t next_list = number_at(head, further_tables_at);
  for (std::uint32_t left = number_at(head, table_count_at); left > 0; --left) {
    if (list.left() == 0) {
      const std::string_view sector = large_.take(next_list);
      list = tbyte_reader(sector.substr(0, large_.size - 4));
      next_list = number_at(sector, large_.size - 4);
    }
    const auto sector = list.read<std::uint32_t>();
    const std::string_view part = list.failed() ? "" : large_.take(sector);
    large_.table += part;
    if (part.size() < large_.size) return;
  }
}

std::string_view tcompound_file::entry(std::uint32_t number) const {
  return tbyte_reader(directory_, number * entry_size).take(entry_size);
}

tcompound_file::tfolder tcompound_file::listed(std::uint32_t folder) {
  tfolder entries;
  for (std::vector open{number_at(entry(folder), child_at)}; !open.empty();) {
    const std::uint32_t number = open.back();
    open.pop_back();
    if (number == none) continue;
    if (number >= listed_.size() || listed_[number]) {
      damaged_ = true;
      continue;
    }
    listed_[number] = true;
    const std::string_view found = entry(number);
    entries.emplace(from_utf16(found.substr(0, name_size)), number);
    open.insert(open.end(), {number_at(found, left_at), number_at(found, right_at)});
  }
  return entries;
}

tcompound_file::tfolder tcompound_file::folder(const tfolder& parent, std::string_view name) {
  const auto found = parent.find(name);
  return found == parent.end() ? tfolder() : listed(found->second);
}

std::optional<std::string> tcompound_file::stream(const tfolder& parent, std::string_view name) {
  const auto found = parent.find(name);
  if (found == parent.end()) return {};
  const std::uint32_t size = number_at(entry(found->second), stream_size_at);
  tsectors& sectors = size < small_limit_ ? small_ : large_;
  std::string bytes = sectors.chain(number_at(entry(found->second), first_sector_at), size);
  if (bytes.size() < size) return {};
  return bytes;
}

}  // namespace kv::dgn
