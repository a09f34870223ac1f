// An ISO wire-EDM machine with H and E words, whose G92 tells the heights of inclined cuts in small letters.
#include "platform/base/program.hpp"
#include "post/wire/h_and_e/iso_wire_run.hpp"
#include "post/wire/wire_controls.hpp"

namespace kv {
namespace {

class tpost_wedm_17 : public tiso_wire_run {
 public:
  using tiso_wire_run::tiso_wire_run;

 private:
  void post_height_words(double thickness, double base) override {
    post_write_number('i', thickness);
    post_write_number('j', base);
  }

  void post_phase_stop() override {
    post_stop(point_phase_stop);
    post_wire_cut(false);
  }

  void post_program_end() override {
    tiso_wire_run::post_program_end();
    post_m_block(45);
    post_m_block(30);
  }
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio ISO, M15", "ISO wire EDM, M15", "Electroerosión por hilo ISO, M15",
                        "Électroérosion à fil ISO, M15");

const tpost_machine machine({.name = "post_wedm_17",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .comment_limit = 40,
                             .help_number = 131,
                             .fields = wire_fields,
                             .controls = {wire_controls(std::string(iso_wire_options) +
                                                        "  check 126 @incremental_uv\n")},
                             .make = make_run<tpost_wedm_17>});

}  // namespace
}  // namespace kv
