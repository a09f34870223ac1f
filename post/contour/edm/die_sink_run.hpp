#pragma once
// Die-sink EDM machines: an electrode follows the upright contours of a wire-EDM sequence. They refuse what that says
// about the wire.
#include "post/contour/contour_run.hpp"
#include "post/wire/offset_registers.hpp"

namespace kv {

class tdie_sink_run : public tcontour_run {
 public:
  explicit tdie_sink_run(tpost_job& job);

 protected:
  virtual void post_positioning(const tpoint& point) = 0;  // to a point of the sequence, maybe before the head
  virtual void post_message(std::string_view text) = 0;    // a block that tells the operator why the machine stops

  void post_dwell(const telement& move);
  bool is_last_move() const;  // of its pass, or before the stop behind the main cut

  void report_offsets() override;
  toffset_registers offsets;

 private:
  void post_reference(const tpoint& point) override { position = point; }
  void post_point(const tpoint_record& point) override;
  void post_command(const telement& command) override;
  int report_block() const override { return line_count + 1; }
};

}  // namespace kv
