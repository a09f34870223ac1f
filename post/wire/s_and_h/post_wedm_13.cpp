// An ISO wire-EDM machine with S and H words that reads millimetres or inches.
#include "platform/base/program.hpp"
#include "post/wire/s_and_h/sh_run.hpp"
#include "post/wire/wire_controls.hpp"

namespace kv {
namespace {

constexpr int inches = 130;

class tpost_wedm_13 : public tsh_run {
 public:
  explicit tpost_wedm_13(tpost_job& of) : tsh_run(of) {
    dwell_letter = 'P';
    if (!option(inches)) return;
    axes.unit = 25.4;
    words.number.decimals = 4;
  }

 private:
  void post_first_blocks() override {
    post_g_block(option(inches) ? 20 : 21, 90);
    if (option(start_by_g00)) post_block([&] { post_start_words(); });
  }
  void post_cutting_mode() override {
    if (inclined) tsh_run::post_cutting_mode();
  }

  void post_reference(const tpoint& point) override { position = point; }

  int condition_of(const telement& move) override { return element_technology(move); }
  void post_before_threading() override { post_set_condition(element_technology(current)); }
  void post_machining_blocks(bool on) override {
    if (!on) return post_m_codes({91, 85, 83, 81});
    post_m_codes({80, 82, 84, 90});
    post_m_block(37);
  }
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio ISO, S/H, mm ou polegada", "ISO wire EDM, S/H, mm or inch",
                        "Electroerosión por hilo ISO, S/H, mm o pulgada", "Électroérosion à fil ISO, S/H, mm ou pouce");

constexpr const char* start_and_unit = R"(group @positioning_at_start
  radio 120 @wire_no checked
  radio 121 "G00"
group "Unidade|Unit|Unidad|Unité"
  radio 129 "mm" checked
  radio 130 "polegada|inch|pulgada|pouce"
)";

const tpost_machine machine({.name = "post_wedm_13",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .comment_limit = 20,
                             .help_number = 126,
                             .fields = wire_fields,
                             .controls = {{.description = start_and_unit}, wire_controls(sh_options)},
                             .make = make_run<tpost_wedm_13>});

}  // namespace
}  // namespace kv
