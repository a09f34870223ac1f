// An ISO wire-EDM machine with S and H words that can start from its own reference point.
#include "platform/base/program.hpp"
#include "post/wire/s_and_h/sh_run.hpp"
#include "post/wire/wire_controls.hpp"

namespace kv {
namespace {

constexpr int start_by_g28 = 122, reverse_angle = 129;

class tpost_wedm_12 : public tsh_run {
 public:
  explicit tpost_wedm_12(tpost_job& of) : tsh_run(of) {
    if (option(reverse_angle)) angle_sign = 1;
  }

 private:
  void post_first_blocks() override {
    post_g_block(21, 90);
    if (option(start_by_g00))
      post_block([&] {
        post_write_g(54);
        post_start_words();
      });
    if (!option(start_by_g28)) return;
    post_block([&] {
      post_write_g(28);
      post_write_int('P', 0);
    });
    position = {};
  }

  void post_reference(const tpoint& point) override {
    position = point;
    wire_in = option(automatic_wire);
  }

  int condition_of(const telement& move) override { return move_technology(move); }
  void post_before_machining() override { post_set_condition(first_technology()); }
  void post_machining_blocks(bool on) override {
    if (!on) return post_m_codes({85, 83, 81});
    post_m_codes({80, 82, 84});
    post_m_block(37);
  }
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio ISO, S/H, G28", "ISO wire EDM, S/H, G28",
                        "Electroerosión por hilo ISO, S/H, G28", "Électroérosion à fil ISO, S/H, G28");

constexpr const char* start_group = R"(group @positioning_at_start
  radio 120 @wire_no checked
  radio 121 "G00"
  radio 122 "P0"
)";
constexpr std::string_view own_option =
    "  check 129 \"Inverter Ângulo (A)|Reverse Angle (A)|Invertir Ángulo (A)|Inverser l'Angle (A)\"\n";

const tpost_machine machine({.name = "post_wedm_12",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .comment_limit = 20,
                             .help_number = 129,
                             .fields = wire_fields,
                             .controls = {{.description = start_group},
                                          wire_controls(std::string(sh_options).append(own_option))},
                             .make = make_run<tpost_wedm_12>});

}  // namespace
}  // namespace kv
