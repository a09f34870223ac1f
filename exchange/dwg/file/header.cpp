#include "exchange/dwg/file/header.hpp"

#include "exchange/dwg/file/fields.hpp"

#include <utility>

namespace kv::dwg {

namespace {

// Both sections begin with a marker and their sizes.
tfields fields_of(std::string_view section, const tsections& sections) {
  tfields fields(tbits(section), sections.version, sections.code_page);
  fields.skip_bytes(16);
  const std::uint64_t bytes = fields.raw_long();
  if (sections.long_sizes) fields.raw_long();
  const std::uint64_t start = fields.position();
  fields.end_at(start + (sections.version >= r2007 ? fields.raw_long() : 8 * bytes));
  return fields;
}

// From 2007 on they stand in streams of their own.
void skip_texts(tfields& fields, int count) {
  while (fields.version() < r2007 && count-- > 0) fields.skip_bytes(fields.short_number());
}

void skip_handles(tfields& fields, int count) {
  while (fields.version() < r2007 && count-- > 0) fields.handle();
}

// Units, switches and modes of the writing program.
void skip_settings(tfields& fields) {
  const tversion version = fields.version();
  if (version >= r2013) fields.longest_number();
  fields.skip_reals(4);
  skip_texts(fields, 4);
  fields.skip_longs(2);
  if (version <= r14) fields.short_number();
  if (version <= r2000) fields.handle();
  fields.skip_bits(version <= r14 ? 26 : version == r2000 ? 20 : 21);
  fields.skip_shorts(version <= r14 ? 12 : 8);
  if (version >= r2004) fields.skip_longs(3);
  fields.skip_shorts(19);
  fields.skip_reals(21);
  skip_texts(fields, 1);
}

// Dates, and what new entities would get.
void skip_current_values(tfields& fields) {
  const tversion version = fields.version();
  fields.skip_longs(version >= r2004 ? 11 : 8);
  fields.short_number();
  if (version >= r2004) {
    fields.long_number();
    const int colour_names = fields.byte();
    skip_texts(fields, (colour_names & 1) + (colour_names >> 1 & 1));
  }
  fields.handle();
  skip_handles(fields, 5);
  if (version >= r2000) fields.real();
}

theader read_space(tfields& fields) {
  theader space;
  fields.point();
  space.extents_min = fields.point();
  space.extents_max = fields.point();
  fields.skip_bytes(4 * sizeof(double));
  fields.skip_reals(4);
  space.x_direction = fields.point();
  space.y_direction = fields.point();
  skip_handles(fields, 1);
  return space;
}

void skip_paper_space(tfields& fields) {
  read_space(fields);
  if (fields.version() < r2000) return;
  skip_handles(fields, 1);
  fields.short_number();
  skip_handles(fields, 1);
  fields.skip_reals(18);
}

tclass read_class(tfields& fields) {
  tclass read{.type = fields.short_number()};
  fields.short_number();
  fields.text();
  read.name = fields.text();
  read.entity_name = fields.text();
  fields.bit();
  fields.short_number();
  if (fields.version() >= r2004) fields.skip_longs(5);
  return read;
}

}  // namespace

std::optional<theader> read_header(const tsections& sections) {
  tfields fields = fields_of(sections.header, sections);
  skip_settings(fields);
  skip_current_values(fields);
  skip_paper_space(fields);
  const theader model_space = read_space(fields);
  return fields.failed() ? std::nullopt : std::optional(model_space);
}

tclasses read_classes(const tsections& sections) {
  tfields fields = fields_of(sections.classes, sections);
  const bool counted = sections.version >= r2004;
  const int count = (counted ? fields.short_number() + 1 : 0x10000) - first_class_type;
  if (counted) fields.skip_bits(17);

  tclasses classes;
  while (std::ssize(classes.list) < count && (counted || fields.left() >= 8)) {
    tclass next = read_class(fields);
    if (fields.failed()) break;
    classes.list.push_back(std::move(next));
  }
  classes.damaged = fields.failed();
  return classes;
}

}  // namespace kv::dwg
