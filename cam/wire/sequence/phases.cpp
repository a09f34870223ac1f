#include "cam/wire/sequence/phases.hpp"

#include "common/records/wire_edm.hpp"

namespace kv {

namespace {

bool is_positioning(const telement& record) {
  return record.kind() == trpon && tpoint_record::from(record).role == po_posi;
}

}  // namespace

void tcut_writer::write(const telement& record) {
  if (record.kind() == trfio || is_positioning(record)) leave_place();
  if (record.kind() == trcom) {
    const tero_flag code = twire_command::from(record).code;
    if (code == ef_scfs || code == ef_scfu || code == ef_ccf) stays_in_ = code != ef_ccf;
    returns_ = returns_ || code == ef_ret;
  }
  file_.write(record);
}

void tcut_writer::may_come_back(const tmoves& way) {
  way_back_ = way;
  end_ = file_.record_count() - 1;
}

void tcut_writer::end_program() {
  if (returns_) leave_place();
}

void tcut_writer::leave_place() {
  if (stays_in_ && !way_back_.empty()) file_.replace(end_, way_back_);
  way_back_.clear();
}

void tlater_phase::add(const telement& record) {
  records_.push_back(record);
  has_cuts_ = has_cuts_ || record.kind() == trfio;
}

void tlater_phase::stop_between_cuts() {
  if (has_cuts_) records_.push_back(tpoint_record{.role = po_para}.record());
}

void tlater_phase::write_to(tcut_writer& file) const {
  auto way = ways_back_.begin();
  for (std::size_t i = 0; i < records_.size(); ++i) {
    // A wire that stays in would go there through what is finished.
    if (has_cuts_ || !is_positioning(records_[i])) file.write(records_[i]);
    if (way != ways_back_.end() && way->place == i) file.may_come_back(way++->records);
  }
}

}  // namespace kv
