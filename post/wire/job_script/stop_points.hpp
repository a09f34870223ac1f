#pragma once
// The places of a job where the control stops, or where a sector of its own begins or ends.
#include "post/wire/job_script/job_script.hpp"

#include <cstddef>
#include <string>
#include <vector>

namespace kv {

enum class tstop_kind { stop, sector_start, sector_end };

class tstop_points {
 public:
  // At a fraction of the way of a block of the work's section.
  void add_stop_point(const tscript_object& work, tstop_kind kind, int block, double fraction);
  void add_stop_after_cut(const tscript_object& work);

  // At the end of a work: its points and sectors. Its last point is dropped: the separating cut begins there, which the
  // work tells by its length.
  void work_points(tjob_script& script, const tscript_object& work);
  void end_operation() { sector_count_ = 0; }
  // At the end of the job, when the cuts are generated: the stops in them.
  void write_stops(tjob_script& script) const;

 private:
  struct tentry {
    tscript_object cut;
    tstop_kind kind = tstop_kind::stop;
    int block = 0;  // 0 = behind the whole cut
    float fraction = 0;
    std::string point;  // its name, once it has one
  };

  std::vector<tentry> entries_;
  std::size_t first_unwritten_ = 0;
  bool has_new_points_ = false;
  int sector_count_ = 0;
};

// The first of the cuts that the control generates for a work.
inline tscript_object main_cut_of(const tscript_object& work) { return {"ASCH", work.group, work.work, "1"}; }

}  // namespace kv
