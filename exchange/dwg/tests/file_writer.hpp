#pragma once
// Writes small DWG files of any version: layers, blocks, and entities whose own data the caller writes.
#include "exchange/dwg/file/header.hpp"
#include "exchange/dwg/objects/objects.hpp"
#include "exchange/dwg/tests/bits_writer.hpp"

#include <deque>

namespace kv::dwg_test {

inline constexpr tversion all_versions[] = {r13, r14, r2000, r2004, r2007, r2010, r2013, r2018};
inline constexpr thandle model_space = 3, paper_space = 4, layer_0 = 5;

struct tdraft {
  thandle handle = 0, owner = 0;
  int type = 0;
  tbit_writer data;
  std::vector<thandle> links, members;  // a block's members are its entities
  thandle layer = layer_0, previous = 0, next = 0;
  std::string name, picture;
  tpoint3 base;
  bool invisible = false, in_store = false, wrong_checksum = false;
};

class tfile_writer {
 public:
  explicit tfile_writer(tversion written) : version(written) {
    for (const int type : {0x30, 0x32, 0x31, 0x31}) add_object(type);
    add_layer("0");
  }

  const tversion version;
  theader header;
  std::string store;
  int code_page = 1252;
  thandle block = model_space, layer = layer_0;  // of the entities that are added

  tdraft& operator[](thandle handle) { return objects_[handle - 1]; }

  thandle add_layer(std::string_view name) {
    add_object(0x33).name = name;
    return objects_[1].links.emplace_back(objects_.size());
  }
  thandle add_block(const tpoint3& base = {}) {
    add_object(0x31).base = base;
    return objects_[0].links.emplace_back(objects_.size());
  }
  int add_class(const std::string& name, const std::string& entity_name) {
    classes_.push_back({500 + static_cast<int>(classes_.size()), name, entity_name});
    return classes_.back().type;
  }
  tdraft& add(int type) { return add_member((*this)[block], type); }
  tdraft& add_member(tdraft& owner, int type) {
    tdraft& entity = add_object(type);
    entity.owner = owner.handle;
    entity.layer = layer;
    if (!owner.members.empty()) (*this)[entity.previous = owner.members.back()].next = entity.handle;
    owner.members.push_back(entity.handle);
    return entity;
  }

  tsections sections() const {
    tsections all{.version = version, .code_page = code_page, .long_sizes = version >= r2013, .store = store};
    all.header = framed(header_fields(), all);
    all.classes = framed(class_fields(), all);
    all.objects = zeros(plain_head_size);
    // From the last to the first, so that offsets fall.
    std::vector<std::int64_t> offsets(objects_.size());
    for (std::size_t i = objects_.size(); i-- > 0;) {
      offsets[i] = std::ssize(all.objects);
      all.objects += bytes_of(objects_[i]);
    }
    all.handles = handle_chunks(offsets);
    return all;
  }
  std::string bytes() const { return in_container(sections()); }

 private:
  tdraft& add_object(int type) {
    return objects_.emplace_back(tdraft{.handle = objects_.size() + 1, .type = type, .data = tbit_writer(version)});
  }

  // --- sections

  std::string framed(tbit_writer fields, const tsections& all) const {
    fields.end_fields();
    const std::string bits = version >= r2007 ? u32(fields.size() + 32) : "";
    return zeros(16) + u32(bits.size() + fields.written().size()) + zeros(all.long_sizes ? 4 : 0) + bits +
           fields.written();
  }

  void add_handles(tbit_writer& fields, int count) const {
    while (version < r2007 && count-- > 0) fields.handle(77);
  }

  void add_space(tbit_writer& fields, const theader& space) const {
    fields.point({1, 2, 3}).point(space.extents_min).point(space.extents_max).raw_reals({0, 0, 420, 297});
    add_handles(fields.reals({4, 5, 6, 7}).point(space.x_direction).point(space.y_direction), 1);
  }

  tbit_writer header_fields() const {
    tbit_writer fields(version);
    if (version >= r2013) fields.bits(1, 3).bits(9, 8);
    fields.reals({2, 1, 1, 1}).text("m").text("").text("").text("").longs({24, 0});
    if (version <= r14) fields.shorts({3});
    if (version <= r2000) fields.handle(9);
    if (version <= r14) fields.bits(0, 26).noughts(12);
    else fields.bits(0, version == r2000 ? 20 : 21).noughts(version == r2000 ? 8 : 11);
    fields.noughts(19 + 21).text("menu").noughts(version >= r2004 ? 11 : 8).shorts({256});
    if (version >= r2004) fields.longs({1000}).bits(3, 8).text("red").text("book");
    add_handles(fields.handle(999), 5);
    if (version >= r2000) fields.reals({1});
    add_space(fields, {{-7, -7, 0}, {7, 7, 0}, {0, 1, 0}, {1, 0, 0}});
    if (version >= r2000) {
      add_handles(fields, 1);
      add_handles(fields.shorts({2}), 1);
      fields.noughts(18);
    }
    add_space(fields, header);
    return fields;
  }

  tbit_writer class_fields() const {
    tbit_writer fields(version);
    if (version >= r2004) fields.shorts({499 + std::ssize(classes_)}).bits(1, 17);
    for (const tclass& each : classes_) {
      fields.shorts({each.type, 0}).text("program").text(each.name).text(each.entity_name).bits(0).shorts({0x1F2});
      if (version >= r2004) fields.noughts(5);
    }
    return fields;
  }

  static std::string growing_number(std::int64_t number, bool has_sign = false) {
    std::string bytes;
    std::int64_t rest = std::abs(number);
    for (; rest >= (has_sign ? 0x40 : 0x80); rest >>= 7) bytes += static_cast<char>(rest | 0x80);
    return bytes + static_cast<char>(number < 0 ? rest | 0x40 : rest);
  }

  static std::string handle_chunks(const std::vector<std::int64_t>& offsets) {
    constexpr std::size_t in_a_chunk = 8;
    std::string chunks;
    for (std::size_t first = 0; first < offsets.size(); first += in_a_chunk) {
      std::string pairs = growing_number(first + 1) + growing_number(offsets[first], true);
      for (std::size_t i = first + 1; i < std::min(first + in_a_chunk, offsets.size()); ++i)
        pairs += '\1' + growing_number(offsets[i] - offsets[i - 1], true);
      chunks += numbers<char>(0, pairs.size() + 2) + pairs + zeros(2);
    }
    return chunks + numbers<char>(0, 2, 0, 0);
  }

  // --- objects

  // Each has a reactor, and but for the newest version a dictionary.
  void add_attachments(tbit_writer& data, std::vector<thandle>& links) const {
    data.longs({1});
    links.insert(links.end(), version == r2018 ? 1 : 2, 99);
    if (version >= r2004) data.bits(version == r2018);
  }

  void add_members(const tdraft& owner, tbit_writer& data, std::vector<thandle>& links) const {
    const std::vector<thandle>& members = owner.members;
    if (version >= r2004) {
      data.longs({std::ssize(members)});
      links.insert(links.end(), members.begin(), members.end());
    } else {
      links.insert(links.end(), {members.empty() ? 0 : members.front(), members.empty() ? 0 : members.back()});
    }
  }

  void write_table_object(const tdraft& object, tbit_writer& data, std::vector<thandle>& links) const {
    links.push_back(0);
    add_attachments(data, links);
    if (version >= r2013) data.bits(0);
    if (object.type == 0x30 || object.type == 0x32) {
      data.longs({std::ssize(object.links) + 2});
      links.insert(links.end(), object.links.begin(), object.links.end());
      links.insert(links.end(), {0, 0xFFFFFF, model_space, paper_space});
      return;
    }
    data.text(object.type == 0x33 ? object.name : "*U");
    version <= r2004 ? data.bits(1).shorts({0}).bits(0) : data.shorts({0});
    if (object.type == 0x33) {
      version <= r14 ? data.bits(3, 2) : data.shorts({3});  // frozen and off
      return;
    }
    links.insert(links.end(), {0, 98});
    add_members(object, data.bits(0, version >= r2000 ? 5 : 4), links);
    data.point(object.base);
  }

  // With a link for its line type, its plot style, a visual style and its colour.
  void write_entity(const tdraft& entity, tbit_writer& data, std::vector<thandle>& links) const {
    const unsigned mode = entity.owner == model_space ? 2 : entity.owner == paper_space ? 1 : 0;
    if (mode == 0) links.push_back(entity.owner);
    add_attachments(data.bits(mode, 2), links);
    if (version >= r2013) data.bits(entity.in_store);
    if (version <= r14) {
      data.bits(0);
      links.insert(links.end(), {entity.layer, 97});
    }
    const bool in_order = entity.previous == entity.handle - 1 && entity.next == entity.handle + 1;
    if (version <= r2000) data.bits(in_order);
    if (version <= r2000 && !in_order) links.insert(links.end(), {entity.previous, entity.next});

    const bool colour_link = version >= r2004 && entity.handle % 2 == 1;
    if (colour_link) links.push_back(96);
    if (colour_link || version <= r2000) data.shorts({colour_link ? 0xC000 : 256});
    else data.shorts({0xA000}).longs({0x123456, 50});
    data.reals({1});
    if (version >= r2000) {
      data.bits(3, 2).bits(0, version >= r2007 ? 10 : 0).bits(3, 2).bits(2, version >= r2010 ? 3 : 0);
      links.push_back(entity.layer);
      links.insert(links.end(), version >= r2010 ? 3 : 2, 97);
    }
    data.shorts({entity.invisible}).bits(29, version >= r2000 ? 8 : 0).append(entity.data);
    links.insert(links.end(), entity.links.begin(), entity.links.end());
    if (!entity.members.empty()) add_members(entity, data, links);
  }

  // Up to where 13 and 14 tell the size of the data.
  tbit_writer beginning_of(const tdraft& object, std::size_t data_bits) const {
    tbit_writer body(version);
    if (version < r2010) body.shorts({object.type});
    else body.bits(object.type >= 0x1F0, 2).bits(object.type % 0x1F0, 8);
    if (version >= r2000 && version < r2010) body.bytes(u32(data_bits));
    body.handle(object.handle).shorts({2}).handle(95).bytes("ex").shorts({0});
    if (object.owner != 0) body.bits(!object.picture.empty());
    if (!object.picture.empty())
      body.bits(4, version >= r2010 ? 3 : 0).bytes(u32(object.picture.size()) + object.picture);
    if (version <= r14) body.bytes(u32(data_bits));
    return body;
  }

  std::string bytes_of(const tdraft& object) const {
    tbit_writer data(version);
    std::vector<thandle> links;
    if (object.owner == 0) write_table_object(object, data, links);
    else write_entity(object, data, links);
    data.end_fields();
    const std::size_t data_bits = beginning_of(object, 0).size() + data.size();
    tbit_writer body = beginning_of(object, data_bits).append(data);
    for (const thandle link : links) body.handle(link, object.handle);

    const std::size_t size = body.written().size();
    std::string bytes =
        size < 0x8000 ? numbers<std::uint16_t>(size) : numbers<std::uint16_t>(size | 0x8000, size >> 15);
    if (version >= r2010) bytes += growing_number(8 * size - data_bits);
    bytes += body.written();
    return bytes + numbers<std::uint16_t>(checksum_of(bytes) + object.wrong_checksum);
  }

  std::deque<tdraft> objects_;
  std::vector<tclass> classes_;
};

}  // namespace kv::dwg_test
