#pragma once
// Follows the program of any lathe with driven tools as its control does, and tells where the tool is in the drawing.
#include "common/records/shared.hpp"
#include "tests/support/control.hpp"

#include <cstddef>
#include <limits>
#include <optional>
#include <string_view>
#include <vector>

namespace kv {

// Where a driven tool cuts: with the C axis, or with the Y axis across the spindle and along it.
enum class tsurface { face, round, vertical_tool, axial_tool };
struct tdriven_setting {
  tsurface surface;
  double base_radius = 0;                       // of the work that it goes round; 0 = the work stands
  bool inverse = false, by_increments = false;  // angles
};

struct tdriven_step {
  tcontrol_move move;
  tposition start, end;  // of the drawing
  bool rapid = false;
  double angle = 0;                                            // of the C axis, in degrees
  double turned_at = std::numeric_limits<double>::infinity();  // the lowest height of its turns since the last step
  int operation = -1;                                          // whose name begins with OP and its number
  int tool = 0, offset = 0, speed = 0;
  int spindle = 0;      // M3 or M4 while it turns
  bool coupled = true;  // to its drive
  bool coolant = false;
};

bool stays(const tdriven_step& step);  // in the drawing's plane
// How low the tool moves, and the work turns, on the way to the first cut of an operation.
double lowest_way(const std::vector<tdriven_step>& steps, int operation);

class tdriven_control : public tcnc_control {
 public:
  tdriven_control(std::string_view program, const tdriven_setting& setting);

  std::vector<tdriven_step> steps;

 private:
  void set_polar(bool on, double x_factor);
  void turn_work(double angle);
  tcontrol_block as_drawn(tcontrol_block block);
  void turn_to_point(tcontrol_block& block);
  bool take_block(const tcontrol_block& block) override;
  void drill(const tcontrol_block& block);
  void take_word(const tcontrol_word& word);
  void take_tool(const tcontrol_word& word);
  void take_function(int code);
  void add_move(const tcontrol_move& move) override;
  tposition drawn(const taxes& at) const;
  std::size_t depth_axis() const { return surface_ == tsurface::face || surface_ == tsurface::axial_tool ? 2 : 0; }

  const tdriven_setting setting_;
  const tsurface surface_;
  tdriven_step state_;
  std::optional<tcontrol_block> cycle_;  // that holds for each position
  bool polar_ = false;
  double x_factor_ = 0.5, radius_ = 0, angle_ = 0;
};

}  // namespace kv
