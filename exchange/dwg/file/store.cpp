#include "exchange/dwg/file/store.hpp"

#include <algorithm>

namespace kv::dwg {

namespace {

using std::uint32_t;
using std::uint64_t;

constexpr uint64_t head_size = 48;  // of every segment

std::string_view behind(std::string_view bytes, uint64_t offset) {
  return bytes.substr(std::min(offset, bytes.size()));
}

}  // namespace

tstore::tstore(std::string_view section) : allowance_(2 * section.size()) {
  tbyte_reader head(section);
  tbyte_reader list(section, head.read_at<uint32_t>(24) + head_size);
  for (auto count = head.read_at<uint32_t>(32); count > 0 && list.holds(12); --count) {
    segments_.push_back(behind(section, list.read<uint64_t>()));
    list.skip(4);
  }

  tbyte_reader index(segment(head.read_at<uint32_t>(40)), head_size);
  auto count = index.read<uint32_t>();
  for (index.skip(4); count > 0 && index.holds(12); --count) {
    const uint64_t number = index.read<uint32_t>(), offset = index.read<uint32_t>();
    index.skip(4);
    tbyte_reader entry(segment(number));
    const uint64_t start = 16 * uint64_t{entry.read_at<uint32_t>(36)};
    const auto entity = entry.read_at<thandle>(head_size + offset + 8);
    const std::string_view data = behind(segment(number), start + entry.read<uint32_t>());
    if (number != 0 && !entry.failed()) data_.emplace(entity, data);
  }
}

std::string_view tstore::segment(uint64_t number) const {
  return number < segments_.size() ? segments_[number] : std::string_view();
}

std::string tstore::take(thandle entity) {
  constexpr uint32_t in_pages = 0xBB106BB1;
  const auto found = data_.find(entity);
  if (found == data_.end()) return {};
  tbyte_reader data(found->second);
  const auto size = data.read<uint32_t>();
  if (size == in_pages) return take_pages(data);
  return data.holds(size) && allowance_.spend(size) ? std::string(data.take(size)) : std::string();
}

std::string tstore::take_pages(tbyte_reader list) {
  const uint64_t size = list.read<uint64_t>(), count = list.read<uint32_t>();
  list.skip(20);
  if (!list.holds(count, 8) || !allowance_.spend(size)) return {};
  std::string data;
  for (uint64_t i = 0; i < count && data.size() < size; ++i) {
    tbyte_reader page(segment(list.read<uint32_t>()), head_size + 24);
    list.skip(4);
    const std::string_view more = page.take(page.read<uint64_t>());
    if (more.empty()) return {};
    data += more.substr(0, size - data.size());
  }
  return data.size() == size ? data : std::string();
}

}  // namespace kv::dwg
