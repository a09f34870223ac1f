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
  struct toperation {
    std::string name;
    std::vector<telement> contour;  // that it leaves
    std::vector<telement> walls;    // that its own way must not cut: the contour, with what is known beside it
    tbox cut;                       // what it takes away lies in it
    tnoses noses;
    std::optional<tpoint> bar_corner;  // of a roughing
    int pointing = 0;                  // its tool: -1 down, as outside, 1 up, as in a bore, 0 along the spindle
  };
  struct tturned {
    std::vector<telement> contour;
    tbox cut;
    std::vector<telement> bar;  // that a roughing has left standing, from the end of its contour towards the chuck
    int pointing = 0;
  };

  void take_point(const tpoint_record& point);
  void take_tool(const tlathe_tool& tool);
  void take_cycle(const tlathe_cycle& cycle);
  void end_operation();
  void approach(const tpoint& start);
  void go_back();
  // `standing`: so much may still stand on the walls of the operation.
  bool cuts_part(const std::vector<tpoint>& way, const tpoint& of_operation, const toperation& operation,
                 double standing = 0) const;
  void stand_at_change_point();

  toperation current_, last_;  // the latter until the tool goes back
  std::vector<tturned> turned_;
  int tool_number_ = 0;
  tlathe_command approach_{.code = tf_pdir}, retreat_{.code = tf_rdir};
  std::optional<tpoint> change_point_, position_;  // nothing where it isn't known
  bool stop_due_ = false, begins_ = false;
  std::vector<tsequence_warning> warnings_;
};

}  // namespace kv
