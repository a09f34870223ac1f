#include "exchange/dwg/objects/objects.hpp"

#include "platform/base/byte_reader.hpp"

#include <algorithm>
#include <array>
#include <ranges>
#include <utility>

namespace kv::dwg {

namespace {

using std::uint64_t;

// In bytes or words, each with a highest bit that says whether another follows. A sign stands below that of the last.
template <class Unit>
uint64_t read_growing_number(tbyte_reader& bytes, bool has_sign = false) {
  constexpr int width = 8 * sizeof(Unit) - 1;
  constexpr uint64_t more = 1 << width, sign = more >> 1;
  uint64_t number = 0;
  for (int shift = 0; shift < 64; shift += width) {
    const uint64_t unit = bytes.read<Unit>();
    if (has_sign && unit < more && unit >= sign) return 0 - (number | (unit - sign) << shift);
    number |= (unit & (more - 1)) << shift;
    if (unit < more) return number;
  }
  bytes.fail();
  return 0;
}

struct tframe {
  std::string_view checked, body;
  uint64_t link_bits = 0;  // from 2010 on
  std::uint16_t checksum = 0;
};

// Empty where it doesn't lie within the section.
tframe frame_at(const tsections& sections, uint64_t offset) {
  tbyte_reader bytes(sections.objects, offset);
  tframe frame;
  const uint64_t size = read_growing_number<std::uint16_t>(bytes);
  if (sections.version >= r2010) frame.link_bits = read_growing_number<std::uint8_t>(bytes);
  frame.body = bytes.take(size);
  const std::size_t end = bytes.position();
  frame.checksum = bytes.read<std::uint16_t>();
  if (bytes.failed()) return {};
  frame.checked = std::string_view(sections.objects).substr(offset, end - offset);
  return frame;
}

int read_type(tbits& data, tversion version) {
  if (version < r2010) return data.short_number();
  const unsigned form = data.bits(2);
  return form == 0 ? data.byte() : form == 1 ? data.byte() + 0x1F0 : data.raw_short();
}

// The links stand behind the data.
void part_streams(tobject& object, uint64_t position) {
  object.links = object.data.part(position, object.data.end());
  object.data.end_at(position);
}

// In 13 and 14 that place is told later.
tobject begin_object(const tframe& frame, const tsections& sections) {
  const tversion version = sections.version;
  tobject object{.data = tfields(tbits(frame.body), version, sections.code_page)};
  object.type = read_type(object.data, version);
  if (version >= r2010) part_streams(object, object.data.end() - frame.link_bits);
  else if (version >= r2000) part_streams(object, object.data.raw_long());
  object.handle = object.data.handle();
  return object;
}

// Of other programs.
void skip_extra_data(tbits& data) {
  while (const unsigned size = data.short_number()) {
    data.handle();
    data.skip_bytes(size);
  }
}

// Reactors and dictionary.
void skip_attachments(tobject& object) {
  const uint64_t reactors = object.data.long_number();
  const bool has_dictionary = object.data.version() < r2004 || !object.data.bit();
  for (uint64_t left = reactors + has_dictionary; left > 0 && !object.failed(); --left) object.link();
}

void read_picture(tentity_object& entity) {
  tfields& data = entity.data;
  if (!data.bit()) return;
  const uint64_t size = data.version() >= r2010 ? data.longest_number() : data.raw_long(), start = data.position();
  data.skip_bytes(size);
  entity.picture = data.part(start, data.position());
}

// Most entities stand in the order of their handles, and then don't tell their neighbours.
void read_neighbours(tentity_object& entity, bool told) {
  entity.previous = told ? entity.link() : entity.handle - 1;
  entity.next = told ? entity.link() : entity.handle + 1;
}

// Answers whether it has a link.
bool skip_colour(tfields& data) {
  constexpr unsigned has_value = 0x8000, has_link = 0x4000, transparent = 0x2000;
  const unsigned colour = data.short_number();
  if (data.version() < r2004) return false;
  if ((colour & (has_value | has_link)) == has_value) data.long_number();
  if (colour & transparent) data.long_number();
  return (colour & has_link) != 0;
}

// Line type, material, plot style and visual styles; each may have a link.
void skip_styles(tentity_object& entity) {
  tfields& data = entity.data;
  auto skip_style = [&] {
    if (data.bits(2) == 3) entity.link();
  };
  skip_style();
  if (data.version() >= r2007) {
    skip_style();
    data.byte();
  }
  skip_style();
  for (int i = 0; i < 3 && data.version() >= r2010; ++i)
    if (data.bit()) entity.link();
}

void read_looks_of_r13(tentity_object& entity) {
  tfields& data = entity.data;
  const bool has_line_type = !data.bit(), tells_neighbours = !data.bit();
  skip_colour(data);
  data.real();
  entity.invisible = (data.short_number() & 1) != 0;
  entity.layer = entity.link();
  if (has_line_type) entity.link();
  read_neighbours(entity, tells_neighbours);
}

void read_looks(tentity_object& entity) {
  tfields& data = entity.data;
  if (data.version() == r2000) read_neighbours(entity, !data.bit());
  if (skip_colour(data)) entity.link();
  entity.layer = entity.link();
  data.real();
  skip_styles(entity);
  entity.invisible = (data.short_number() & 1) != 0;
  data.byte();
}

}  // namespace

std::uint16_t checksum_of(std::string_view bytes) {
  static constexpr auto table = [] {
    std::array<std::uint16_t, 256> sums{};
    for (unsigned byte = 0; byte < sums.size(); ++byte) {
      unsigned sum = byte;
      for (int i = 0; i < 8; ++i) sum = sum >> 1 ^ (sum & 1 ? 0xA001 : 0);
      sums[byte] = static_cast<std::uint16_t>(sum);
    }
    return sums;
  }();
  std::uint16_t sum = 0xC0C1;
  for (const char byte : bytes) sum = sum >> 8 ^ table[(sum ^ byte) & 0xFF];
  return sum;
}

std::vector<thandle> tobject::read_links(uint64_t count) {
  std::vector<thandle> handles(links.holds(count, 8) ? count : 0);
  for (thandle& each : handles) each = link();
  return handles;
}

// Sound objects don't overlap, and so take half of the allowance at most.
tobjects::tobjects(const tsections& sections) : sections_(sections), allowance_(2 * sections.objects.size()) {
  list_places();
  if (!std::ranges::is_sorted(places_, {}, &tplace::handle)) std::ranges::stable_sort(places_, {}, &tplace::handle);
}

// Each pair tells how much handle and offset differ from those before it in its chunk.
void tobjects::list_places() {
  tbyte_reader chunks(sections_.handles);
  while (true) {
    const uint64_t high = chunks.read<std::uint8_t>(), size = high << 8 | chunks.read<std::uint8_t>();
    if (size == 2) return;
    if (size < 2) return note_damage();
    tbyte_reader pairs(chunks.take(std::min(size - 2, chunks.left())));
    chunks.skip(2);
    for (tplace place; pairs.left() > 0;) {
      place.handle += read_growing_number<std::uint8_t>(pairs);
      place.offset += read_growing_number<std::uint8_t>(pairs, true);
      if (pairs.failed()) note_damage();
      else places_.push_back(place);
    }
  }
}

tobjects::tplace* tobjects::find(thandle handle) {
  const auto place = std::ranges::lower_bound(places_, handle, {}, &tplace::handle);
  return handle != 0 && place != places_.end() && place->handle == handle ? &*place : nullptr;
}

thandle tobjects::first_of_type(int type) {
  const auto place = std::ranges::find_if(places_, [&](const tplace& each) {
    tbits data(frame_at(sections_, each.offset).body);
    return read_type(data, sections_.version) == type;
  });
  return place != places_.end() ? place->handle : 0;
}

std::optional<tobject> tobjects::object(thandle handle) {
  tplace* place = find(handle);
  if (!place || std::exchange(place->given, true)) return {};
  const tframe frame = frame_at(sections_, place->offset);
  tobject object = begin_object(frame, sections_);
  if (object.handle != handle || !allowance_.spend(frame.checked.size())) return {};
  if (checksum_of(frame.checked) != frame.checksum) return {};
  skip_extra_data(object.data);
  return object;
}

std::optional<tobject> tobjects::table_object(thandle handle, int type) {
  std::optional<tobject> read = object(handle);
  if (read && read->type == type) {
    if (sections_.version <= r14) part_streams(*read, read->data.raw_long());
    read->link();
    skip_attachments(*read);
    if (sections_.version >= r2013) read->data.bit();
    if (!read->failed()) return read;
  }
  note_damage();
  return {};
}

std::optional<tentity_object> tobjects::entity(thandle handle) {
  if (const std::optional<tobject> read = object(handle)) {
    tentity_object entity{*read};
    read_picture(entity);
    if (sections_.version <= r14) part_streams(entity, entity.data.raw_long());
    const bool has_owner = entity.data.bits(2) == 0;
    if (has_owner) entity.link();
    skip_attachments(entity);
    entity.in_store = sections_.version >= r2013 && entity.data.bit();
    if (sections_.version <= r14) read_looks_of_r13(entity);
    else read_looks(entity);
    if (!entity.failed()) return entity;
  }
  note_damage();
  return {};
}

bool tobjects::walk(const tentity_list& list, const std::function<void(tentity_object&)>& take) {
  if (list.first != 0) return walk_chain(list.first, list.last, take);
  bool whole = true;
  for (const thandle handle : list.handles) {
    if (handle == 0) continue;
    std::optional<tentity_object> read = entity(handle);
    if (read) take(*read);
    else whole = false;
  }
  return whole;
}

// What lies behind a break in the chain is found from its other end.
bool tobjects::walk_chain(thandle first, thandle last, const std::function<void(tentity_object&)>& take) {
  for (auto read = entity(first); read; read = entity(read->next)) {
    take(*read);
    if (read->handle == last) return true;
  }
  std::vector<tentity_object> rest;
  for (auto read = entity(last); read; read = entity(read->previous)) rest.push_back(*read);
  for (tentity_object& each : std::views::reverse(rest)) take(each);
  return false;
}

}  // namespace kv::dwg
