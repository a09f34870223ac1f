#include "cam/sequences/sequence_writer.hpp"

#include "cam/faults.hpp"
#include "common/geometry/elements.hpp"
#include "common/sequences/sequence_files.hpp"

#include <cmath>

namespace kv {

tsequence_writer::tsequence_writer(const tpath& document_path, const tsequence& sequence, tmaq machine)
    : sequence_(sequence), machine_(machine), path_(find_path(seq_file_name(document_path, sequence.number))) {
  fail(path_.empty() ? fault::bad_file_name : file_.emplace(path_).result());
  write(name_record(sequence.name, sf_seq, machine));
}

void tsequence_writer::fail(int error) {
  if (error_ == 0) error_ = error;
}

void tsequence_writer::write(const telement& record) {
  if (error_ == 0) fail(file_->file().write_record(record));
}

void tsequence_writer::write_shifted(telement record) {
  shift_element_to_origin(record, origin_);
  write(record);
}

bool tsequence_writer::write_shared_item(std::size_t i) {
  const tseq_item& item = sequence_.items[i];
  if (item.kind() == sq_orig) {
    if (i == 0) origin_ = {item.value(1), item.value(2)};
    else fail(fault::origin_not_first);
  } else if (item.kind() == sq_comm && error_ == 0) {
    fail(write_text_records(file_->file(), sequence_.comment, sf_cmp, machine_));
  }
  return item.kind() == sq_orig || item.kind() == sq_comm;
}

int tsequence_writer::finish() {
  if (error_ == 0) fail(write_text_records(file_->file(), sequence_.comment, sf_cmr, machine_));
  if (error_ == 0) fail(file_->commit());
  if (error_ == 0) fail(file_->file().close());
  file_.reset();
  if (error_ != 0 && !path_.empty()) erase_file(path_);
  return error_;
}

telement name_record(std::string_view name, tstr_flag flag, tmaq machine) {
  return ttext_record{.text = name, .flag = flag, .machine = machine}.record();
}

tstock_block stock_block_of(const tseq_item& item, const tpoint& origin) {
  auto corner = [&](int first) {
    return tposition{static_cast<float>(item.value(first) - origin.x),
                     static_cast<float>(item.value(first + 1) - origin.y), item.value(first + 2)};
  };
  return {.corner = corner(1), .opposite = corner(4)};
}

tstock_layer stock_layer_of(const tseq_item& item, const tpoint& origin) {
  const float layer = std::abs(item.value(1)) < 1e9f ? std::round(item.value(1)) : 0;
  return {.layer = static_cast<std::int32_t>(layer), .top = item.value(2), .bottom = item.value(3), .origin = origin};
}

int trotary_repeat::begin(const tseq_item& item) {
  constexpr float most = 3600;
  if (active_) return fault::repetitions_overlap;
  const float count = std::round(item.value(1));
  if (!(count >= 1 && count <= most)) return fault::value_out_of_range;
  active_ = true;
  count_ = static_cast<int>(count);
  start_ = item.value(2);
  step_ = item.value(3);
  return 0;
}

float trotary_repeat::angle(int turn) const { return static_cast<float>(start_ + turn * step_); }

}  // namespace kv
