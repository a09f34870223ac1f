// A vertical lathe with a Fanuc-type control.
#include "post/lathe/iso/iso_lathe.hpp"
#include "post/lathe/vertical_lathe.hpp"

namespace kv {
namespace {

constexpr tiso_lathe_table own_table{
    .lathe = {.words = iso_words,
              .options = {.front_tools = 121,
                          .arc_centres = 122,
                          .constant_speed = 123,
                          .turret = 125,
                          .way_to_first_tool = 128,
                          .forward_is_m3 = 129,
                          .reverse_threads = 130,
                          .reference_return = 126,
                          .cancel_offset = 127}},
    .number_width = 8,
    .work_offset = true,
    .g50_system = 124,
    .cancel_place = tcancel_place::first_block,
    .cancel_word = "T00 ",
    .rigid_tapping = trigid_tapping::m29_behind,
};

class tpost_lathe_10 : public tvertical_lathe<tiso_lathe> {
 public:
  explicit tpost_lathe_10(tpost_job& of) : tvertical_lathe(of, own_table) {}

 private:
  void post_spindle_stop() override {
    post_block([&] { post_write_speed(0); });
    tiso_lathe::post_spindle_stop();
  }
};

KELVORANE_MACHINE_NAMES("Torno vertical tipo Fanuc", "Fanuc-type vertical lathe", "Torno vertical tipo Fanuc",
                        "Tour vertical type Fanuc");

const tpost_machine machine({.name = "post_lathe_10",
                             .names = own_machine_names,
                             .process = maq_torno,
                             .comment_limit = 20,
                             .program_number_limit = 4,
                             .help_number = 165,
                             .controls = {lathe_controls(R"(  check 121 @x_plus_front
  check 122 @arcs_with_ik
  check 123 @constant_cutting_speed
  check 124 @max_rpm_g50
  check 125 @tools_tower
  check 126 @change_with_g28
  check 127 @change_with_t00
  check 128 @tool_positioning_at_start
  check 129 @m3_standard_direction
  check 130 @inverse_rotation_for_threading
)"),
                                          vertical_lathe_controls()},
                             .make = make_run<tpost_lathe_10>});

}  // namespace
}  // namespace kv
