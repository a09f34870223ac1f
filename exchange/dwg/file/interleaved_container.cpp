// Pages whose bytes are spread over blocks with an error correction, which is not used here.
#include "exchange/dwg/file/containers.hpp"
#include "exchange/dwg/file/unpack.hpp"
#include "platform/base/byte_reader.hpp"

#include <algorithm>

namespace kv::dwg {

namespace {

using std::uint64_t;

constexpr uint64_t first_page = 0x480, file_head_size = 0x110;
constexpr uint64_t map_payload = 239, data_payload = 251;  // of the 255 bytes of a block

// So many bytes from as many blocks as hold them so often, each time filled up to a multiple of 8.
std::optional<std::string> gathered(std::string_view bytes, uint64_t size, uint64_t repeats, uint64_t payload) {
  if (size > bytes.size() || repeats == 0 || repeats > bytes.size()) return {};
  const uint64_t blocks = ((size + 7) / 8 * 8 * repeats + payload - 1) / payload;
  if (blocks > bytes.size() / payload) return {};
  std::string data(size, '\0');
  for (uint64_t i = 0; i < size; ++i) data[i] = bytes[i % payload * blocks + i / payload];
  return data;
}

std::string_view rest_of(tbyte_reader reader) { return reader.take(reader.left()); }

// Empty when it is damaged.
std::string file_head(std::string_view file) {
  constexpr uint64_t three_blocks = 3 * map_payload / 8 * 8;
  const std::string blocks = gathered(rest_of(tbyte_reader(file, 0x80)), three_blocks, 1, map_payload).value_or("");
  tbyte_reader fields(blocks);
  const auto packed_size = fields.read_at<std::int32_t>(24);
  fields.seek(32);
  if (packed_size < 0) return std::string(fields.take(file_head_size));
  return unpack_2007(fields.take(static_cast<uint64_t>(packed_size)), file_head_size).value_or("");
}

// Where the file's head tells the sizes of a map.
struct tmap_fields {
  uint64_t packed_size, size, repeats;
};
constexpr tmap_fields page_map{0x50, 0x58, 0x18}, section_map{0xB0, 0xC8, 0xD8};

// Its names are plain letters in UTF-16.
std::string section_name(std::string_view units) {
  std::string name;
  for (std::size_t i = 0; i < units.size() && units[i] != '\0'; i += 2) name += units[i];
  return name;
}

class tinterleaved_container {
 public:
  tinterleaved_container(std::string_view file, tsections& sections)
      : file_(file), head_(file_head(file)), pages_(file, first_page, sections) {}

  void read() {
    list_pages(read_map(rest_of(tbyte_reader(file_, first_page + head_field(0x38))), page_map));
    const std::string map = read_map(pages_.take(head_field(0xC0)), section_map);
    tbyte_reader sections(map);
    do read_section(sections);
    while (sections.left() > 0);
    if (sections.failed()) pages_.note_damage();
  }

 private:
  uint64_t head_field(uint64_t offset) const { return tbyte_reader(head_).read_at<uint64_t>(offset); }

  std::optional<std::string> unpacked(std::optional<std::string> data, uint64_t size) const {
    return data && data->size() < size ? unpack_2007(*data, std::min(size, pages_.allowance())) : data;
  }

  // Empty when it is damaged.
  std::string read_map(std::string_view page, const tmap_fields& fields) const {
    auto data = gathered(page, head_field(fields.packed_size), head_field(fields.repeats), map_payload);
    std::string map = unpacked(std::move(data), head_field(fields.size)).value_or("");
    map.resize(std::min(map.size(), head_field(fields.size)));
    return map;
  }

  void list_pages(std::string_view map) {
    for (tbyte_reader entries(map); entries.left() >= 16;) {
      const auto size = entries.read<uint64_t>(), number = entries.read<uint64_t>();
      pages_.add(std::min(number, 0 - number), size);  // without its sign
    }
  }

  void read_section(tbyte_reader& map) {
    constexpr std::size_t entry_size = 56;
    tbyte_reader head(map.take(64));
    const std::string name = section_name(map.take(head.read_at<uint64_t>(32)));
    const bool encrypted = head.read_at<uint64_t>(16) == 1, spread = head.read_at<uint64_t>(48) == 4;
    const auto count = head.read_at<uint64_t>(56);
    if (!map.holds(count, entry_size)) return;
    tbyte_reader list(map.take(count * entry_size));
    if (!pages_.begin_section(name, head.read_at<uint64_t>(0), encrypted)) return;
    while (list.left() > 0) {
      tbyte_reader entry(list.take(entry_size));
      const std::string_view page = pages_.take(entry.read_at<uint64_t>(16));
      const auto size = entry.read<uint64_t>(), packed_size = entry.read<uint64_t>();
      std::optional<std::string> data;
      if (spread) data = gathered(page, packed_size, 1, data_payload);
      else if (packed_size <= page.size()) data = page.substr(0, packed_size);
      pages_.put(entry.read_at<uint64_t>(0), unpacked(std::move(data), size));
    }
    pages_.end_section();
  }

  std::string_view file_;
  std::string head_;
  tpages pages_;
};

}  // namespace

void read_interleaved_container(std::string_view file, tsections& sections) {
  tinterleaved_container(file, sections).read();
}

}  // namespace kv::dwg
