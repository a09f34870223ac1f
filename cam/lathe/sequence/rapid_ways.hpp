#pragma once
// The rapid ways between the operations of a turning sequence, which the machine finds by itself, and what they cut.
#include "cam/lathe/frame/noses.hpp"
#include "cam/sequences/sequence_writer.hpp"
#include "common/records/lathe.hpp"
#include "drawing/document/document.hpp"

#include <optional>
#include <vector>

namespace kv {

// Warnings: the way to an operation, or the way back from it to the tool change point, cuts through a contour or runs
// along it.
inline constexpr int way_in_cuts = 485, way_back_cuts = 486;

class trapid_ways {
 public:
  // The operation whose records follow, with what lies between the drawing's coordinates and theirs.
  void begin(const tdrawing_object& machining, const tpoint& origin);
  // The records of the sequence file in their order.
  void follow(const telement& record);
  // Goes back to the tool change point.
  std::vector<tsequence_warning> finish();

 private:
  // With what it machines, if that is a contour.
  struct toperation {
    std::string name;
    std::vector<telement> contour;
    tnoses noses;
    bool outside = false;  // its tool points to the axis
  };

  void take_point(const tpoint_record& point);
  void take_tool(const tlathe_tool& tool);
  void approach(const tpoint& start);
  void go_back();
  // `standing`: so much may still stand on the contour of the operation.
  bool cuts_part(const std::vector<tpoint>& way, const tpoint& of_operation, const toperation& operation,
                 double standing = 0) const;
  void stand_at_change_point();

  toperation current_, last_;  // the latter until the tool goes back
  std::vector<std::vector<telement>> turned_outside_;
  int tool_number_ = 0;
  tlathe_command approach_{.code = tf_pdir}, retreat_{.code = tf_rdir};
  std::optional<tpoint> change_point_, position_;  // nothing where it isn't known
  bool stop_due_ = false, begins_ = false;
  std::vector<tsequence_warning> warnings_;
};

}  // namespace kv
