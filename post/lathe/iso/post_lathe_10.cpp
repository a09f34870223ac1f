// A vertical lathe with a Fanuc-type control.
#include "post/lathe/iso/iso_options.hpp"
#include "post/lathe/vertical_lathe.hpp"

namespace kv {
namespace {

constexpr tiso_lathe_table own_table = [] {
  tiso_lathe_table own = two_systems_table;
  own.cancel_place = tcancel_place::first_block;
  own.cancel_word = "T00 ";
  return own;
}();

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
                             .process = machine_lathe,
                             .comment_limit = 20,
                             .program_number_limit = 4,
                             .help_number = 165,
                             .controls = {lathe_controls(two_systems_check_boxes), vertical_lathe_controls()},
                             .make = make_run<tpost_lathe_10>});

}  // namespace
}  // namespace kv
