#pragma once
// A dialog with every kind of field.
#include "common/dialogs/data_form.hpp"
#include "common/records/enumerations.hpp"

#include <cstdint>
#include <string>

namespace kv {

struct tsample {
  std::string name = "Usinagem 1";
  tpoint centre{30, 25};
  double diameter = 12, top = 0, bottom = -20;
  int holes = 4;
  double scale = 1;
  bool ramp = false;
  double ramp_angle = deg_to_rad(15);
  bool clockwise = true;
  std::uint8_t tool = 3, offset_index = 3;
  int material = 2;
  double cutting_speed = 100;
  float feed = 250, tooth_feed = 0.1f;
  bool reverse = false, standard = true;
  std::string remark;

  friend bool operator==(const tsample&, const tsample&) = default;
};

extern const tdata_form<tsample> sample_form;
// Millimetres and degrees, with their names.
tdisplay_units sample_units();

}  // namespace kv
