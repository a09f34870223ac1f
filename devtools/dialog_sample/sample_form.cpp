#include "devtools/dialog_sample/sample_form.hpp"

#include "platform/base/codepage.hpp"

namespace kv {

namespace {

tfields sample_fields(tsample& v) {
  using namespace field;
  return {
      {100, text(v.name, 59)},
      {101, x(v.centre.x), y(v.centre.y)},
      {103, length(v.diameter, {0.001, 1000})},
      {104, length(v.top), length(v.bottom)},
      {106, whole(v.holes, {1, 100})},
      {107, real(v.scale, {0.001, 1000}, 2)},
      {124, check(v.ramp, {125})},
      {125, angle(v.ramp_angle, {0.001, 45})},
      choice(v.clockwise, {{126, false}, {127, true}}),
      {128, text_of({{126, "G3"}, {127, "G2"}})},
      {140, whole(v.tool, {1, 99}), whole(v.offset_index, {1, 99})},
      {142, entry(v.material)},
      {143, speed(v.cutting_speed, {1, 9999})},
      {150, length(v.feed, {1, 10000}, 1)},
      {151, length(v.tooth_feed, {0.001, 100})},
      {147, check(v.reverse)},
      {160, check(v.standard)},
      {161, text(v.remark)},
      {161, text_of({{160, 44}})},
  };
}

}  // namespace

const tdata_form<tsample> sample_form("SAMPLE", 0, sample_fields, {501, button_mouse});

tdisplay_units sample_units() {
  return {.names = {"(mm)", std::string("(°)"_t), std::string("(°,mm)"_t), "(mm/min)", "(mm/r)", "(m/min)"}};
}

}  // namespace kv
