#include "cam/wire/sequence/phases.hpp"

#include "common/geometry/elements.hpp"
#include "common/records/wire_edm.hpp"
#include "drawing/contours/path_elements.hpp"

#include <algorithm>
#include <optional>
#include <utility>

namespace kv {

namespace {

bool is_positioning(const telement& record) {
  return record.kind() == trpon && tpoint_record::from(record).role == po_posi;
}

bool is_phase_stop(const telement& record) {
  return record.kind() == trpon && tpoint_record::from(record).role == po_para;
}

bool moves_wire(const telement& record) { return is_positioning(record) || is_path_element(record); }

tpoint start_of(const telement& record) {
  return is_positioning(record) ? tpoint_record::from(record).point : element_start_point(record);
}

tpoint end_of(const telement& record) { return is_positioning(record) ? start_of(record) : element_end_point(record); }

// What a modifier says of the links behind it; nothing when it is another one.
std::optional<bool> keeps_wire_in(const telement& record) {
  if (record.kind() != trcom) return std::nullopt;
  const tero_flag code = twire_command::from(record).code;
  if (code != ef_scfs && code != ef_scfu && code != ef_ccf) return std::nullopt;
  return code != ef_ccf;
}

}  // namespace

void tcut_writer::write(const telement& record) {
  if (record.kind() == trfio || is_positioning(record) || (leans_ && is_phase_stop(record))) leave_place();
  stays_in_ = keeps_wire_in(record).value_or(stays_in_);
  returns_ = returns_ || (record.kind() == trcom && twire_command::from(record).code == ef_ret);
  if (record.kind() == trfio) has_twins_ = twire_pass::from(record).has_twins();
  if (!moves_wire(record)) return file_.write(record);
  leans_ = has_twins_ && !same_point(stands_at_, end_of(record));
  stands_at_ = end_of(record);
  file_.write(record);
}

void tcut_writer::may_come_back(const tmoves& way) {
  way_back_ = way;
  end_ = file_.record_count() - 1;
  stands_at_ = end_of(way[way.size() - 2]);
}

void tcut_writer::end_program() {
  if (returns_ || leans_) leave_place();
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

bool tlater_phase::begins_at(const tpoint& place) const {
  const auto first = std::ranges::find_if(records_, moves_wire);
  return first == records_.end() || same_point(place, start_of(*first));
}

// No attended program goes from the last cut to the first one of a phase. A wire that stays in could run there through
// a finished part, so it is cut for this way, and stays in from the first operation on.
void tlater_phase::write_to(tcut_writer& file) const {
  bool on_the_way = !begins_at(file.stands_at());
  std::optional<telement> held;
  auto way = ways_back_.begin();
  for (std::size_t i = 0; i < records_.size(); ++i) {
    const telement& record = records_[i];
    if (const auto stays_in = keeps_wire_in(record); stays_in && on_the_way) {
      held = *stays_in ? std::optional(record) : std::nullopt;
      if (held) continue;
    }
    file.write(record);
    if (way != ways_back_.end() && way->place == i) file.may_come_back(way++->records);
    if (record.kind() == trfio) on_the_way = false;
    if (held && !on_the_way && record.kind() == trnulo) file.write(*std::exchange(held, std::nullopt));
  }
}

}  // namespace kv
