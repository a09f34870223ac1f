// Pages with a masked head, found through a map of pages and a map of sections.
#include "exchange/dwg/file/containers.hpp"
#include "exchange/dwg/file/unpack.hpp"
#include "platform/base/byte_reader.hpp"

#include <algorithm>

namespace kv::dwg {

namespace {

using std::uint32_t;
using std::uint64_t;

constexpr uint64_t first_page = 0x100;
constexpr uint32_t page_map_type = 0x41630E3B, section_map_type = 0x4163003B, data_page_type = 0x4163043B;
constexpr uint32_t page_mask = 0x4164536B;

std::string unmasked_file_head(std::string_view file) {
  std::string head(tbyte_reader(file, 0x80).take(0x6C));
  uint32_t seed = 1;
  for (char& byte : head) {
    seed = seed * 0x343FD + 0x269EC3;
    byte ^= static_cast<char>(seed >> 16);
  }
  return head;
}

class tpaged_container {
 public:
  tpaged_container(std::string_view file, tsections& sections) : file_(file), pages_(file, first_page, sections) {}

  void read() {
    const std::string head = unmasked_file_head(file_);
    if (!head.starts_with("AcFssFcAJMB")) return pages_.note_damage();
    tbyte_reader fields(head);
    list_pages(read_map(tbyte_reader(file_, first_page + fields.read_at<uint64_t>(0x54)), page_map_type));

    const std::string map = read_map(tbyte_reader(pages_.take(fields.read_at<uint32_t>(0x5C))), section_map_type);
    tbyte_reader sections(map);
    uint32_t count = sections.read<uint32_t>();
    sections.skip(16);
    while (count-- > 0 && !sections.failed()) read_section(sections);
    if (sections.failed()) pages_.note_damage();
  }

 private:
  // Empty when it is damaged.
  std::string read_map(tbyte_reader page, uint32_t type) const {
    if (page.read<uint32_t>() != type) return {};
    const uint64_t size = page.read<uint32_t>(), packed_size = page.read<uint32_t>();
    page.skip(8);
    return unpack_2004(page.take(packed_size), std::min(size, pages_.allowance())).value_or("");
  }

  void list_pages(std::string_view map) {
    for (tbyte_reader entries(map); entries.left() >= 8;) {
      const auto number = entries.read<std::int32_t>();
      pages_.add(static_cast<uint64_t>(number), entries.read<uint32_t>());
      if (number < 0) entries.skip(16);  // a gap
    }
  }

  void read_section(tbyte_reader& map) {
    tbyte_reader head(map.take(96));
    const uint64_t count = head.read_at<uint32_t>(8), page_size = head.read_at<uint32_t>(12);
    const bool packed = head.read_at<uint32_t>(20) == 2, encrypted = head.read_at<uint32_t>(28) == 1;
    const std::string_view name = head.take(64);
    tbyte_reader list(map.take(16 * count));
    if (map.failed() || !pages_.begin_section(name.substr(0, name.find('\0')), head.read_at<uint64_t>(0), encrypted))
      return;
    while (list.left() > 0) {
      const auto data = page_data(pages_.take(list.read<uint32_t>()));
      list.skip(4);
      const auto offset = list.read<uint64_t>();
      if (!data) pages_.note_damage();
      else if (packed) pages_.put(offset, unpack_2004(*data, std::min(page_size, pages_.allowance())));
      else pages_.put(offset, std::string(*data));
    }
    pages_.end_section();
  }

  std::optional<std::string_view> page_data(std::string_view bytes) const {
    if (bytes.empty()) return {};
    const uint32_t mask = page_mask ^ static_cast<uint32_t>(bytes.data() - file_.data());
    tbyte_reader page(bytes);
    const uint32_t type = page.read_at<uint32_t>(0) ^ mask, size = page.read_at<uint32_t>(8) ^ mask;
    const std::string_view data = page.seek(32).take(size);
    return type == data_page_type && !page.failed() ? std::optional(data) : std::nullopt;
  }

  std::string_view file_;
  tpages pages_;
};

}  // namespace

void read_paged_container(std::string_view file, tsections& sections) { tpaged_container(file, sections).read(); }

}  // namespace kv::dwg
