#include "post/wire/job_script/stop_points.hpp"

#include "common/text/format.hpp"

#include <utility>

namespace kv {

void tstop_points::add_stop_point(const tscript_object& work, tstop_kind kind, int block, double fraction) {
  entries_.push_back({main_cut_of(work), kind, block, static_cast<float>(fraction)});
  has_new_points_ = true;
}

void tstop_points::add_stop_after_cut(const tscript_object& work) { entries_.push_back({main_cut_of(work)}); }

void tstop_points::work_points(tjob_script& script, const tscript_object& work) {
  if (!std::exchange(has_new_points_, false)) return;
  entries_.pop_back();
  for (int count = 0; first_unwritten_ < entries_.size(); ++first_unwritten_) {
    tentry& entry = entries_[first_unwritten_];
    if (entry.block == 0) continue;
    const tscript_object point = script.je_create_point(work, ++count);
    entry.point = point.name;
    script.set(point, "ID_NSENTENCE", entry.block);
    script.set(point, "ID_PERSENTENCE", real_to_str(entry.fraction, 2));
    if (entry.kind != tstop_kind::sector_end || first_unwritten_ == 0) continue;
    const tscript_object sector = script.je_create_sector(work, ++sector_count_);
    script.set_constant(sector, "ID_SECT_TYPE", "c_sector_asw");
    script.set(sector, "ID_SECT_PS", entries_[first_unwritten_ - 1].point);
    script.set(sector, "ID_SECT_PF", entry.point);
  }
}

void tstop_points::write_stops(tjob_script& script) const {
  for (const tentry& entry : entries_)
    if (entry.kind == tstop_kind::stop)
      script.set(entry.cut, "ID_EVTACT", (entry.point.empty() ? "SEFA" : "SERP" + entry.point) + "+8014+;+");
}

}  // namespace kv
