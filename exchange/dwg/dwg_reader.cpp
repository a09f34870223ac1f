#include "exchange/dwg/dwg_reader.hpp"

#include "platform/base/faults.hpp"

#include <utility>

namespace kv::dwg {

namespace {

// Behind its name stands whether it came from an attached file.
std::string read_entry_name(tfields& data) {
  std::string name = data.text();
  if (data.version() <= r2004) data.bit();
  data.short_number();
  if (data.version() <= r2004) data.bit();
  return name;
}

// The list of a table may hold handles of no object.
std::vector<tlayer> read_layers(tobjects& objects) {
  auto control = objects.table_object(objects.first_of_type(object_type::layer_control), object_type::layer_control);
  if (!control) return {};
  std::vector<tlayer> layers;
  for (const thandle handle : control->read_links(control->data.long_number())) {
    if (!objects.exists(handle)) continue;
    auto entry = objects.table_object(handle, object_type::layer);
    const std::string name = entry ? read_entry_name(entry->data) : "";
    if (entry && entry->failed()) objects.note_damage();
    layers.push_back({handle, name});
  }
  if (control->failed()) objects.note_damage();
  return layers;
}

class tblock_reader {
 public:
  tblock_reader(tobjects& objects, tentity_reader& entities) : objects_(objects), entities_(entities) {}

  std::vector<tblock> read() {
    auto control =
        objects_.table_object(objects_.first_of_type(object_type::block_control), object_type::block_control);
    if (!control) return {};
    const std::vector<thandle> others = control->read_links(control->data.long_number());
    const thandle model_space = control->link(), paper_space = control->link();
    if (control->failed()) objects_.note_damage();

    read_block(model_space, tblock::tkind::model_space);
    if (paper_space != 0) read_block(paper_space, tblock::tkind::paper_space);
    for (const thandle handle : others)
      if (objects_.exists(handle) && handle != model_space && handle != paper_space)
        read_block(handle, tblock::tkind::other);
    return std::move(blocks_);
  }

 private:
  void read_block(thandle handle, tblock::tkind kind) {
    auto record = objects_.table_object(handle, object_type::block_record);
    if (!record) return;
    tfields& data = record->data;
    read_entry_name(data);
    data.skip_bits(2);
    const bool in_this_file = data.bits(2) == 0;
    if (data.version() >= r2000) data.bit();
    const std::uint32_t count = in_this_file && data.version() >= r2004 ? data.long_number() : 0;
    const tpoint3 base = data.point();

    record->read_links(2);
    tentity_list list{record->read_links(count)};
    if (in_this_file && data.version() <= r2000) list = {.first = record->link(), .last = record->link()};
    if (record->failed()) objects_.note_damage();
    else blocks_.push_back({handle, kind, base, entities_.read(list)});
  }

  tobjects& objects_;
  tentity_reader& entities_;
  std::vector<tblock> blocks_;
};

}  // namespace

tdrawing read_drawing(std::string_view file) {
  const tsections sections = read_sections(file);
  if (sections.error == fault::unreadable_version) return {.error = sections.error};
  const std::optional<theader> header = read_header(sections);
  const tclasses classes = read_classes(sections);
  tobjects objects(sections);

  tdrawing drawing{.header = header.value_or(theader{}), .layers = read_layers(objects)};
  std::vector<thandle> layer_handles;
  for (const tlayer& layer : drawing.layers) layer_handles.push_back(layer.handle);
  tentity_reader entities(objects, sections, classes.list, std::move(layer_handles));
  drawing.blocks = tblock_reader(objects, entities).read();
  if (sections.error != 0 || !header || classes.damaged || objects.damaged()) drawing.error = fault::damaged_file;
  return drawing;
}

}  // namespace kv::dwg
