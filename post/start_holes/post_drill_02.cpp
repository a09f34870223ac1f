// A hole-drilling EDM machine that goes to each hole and drills it at an M code. It can also engrave the contours.
#include "post/engine/number_fields.hpp"
#include "post/start_holes/engraving.hpp"
#include "post/start_holes/start_hole_run.hpp"
#include "post/wire/wire_moves.hpp"

namespace kv {
namespace {

constexpr int engraves = 121, with_m10 = 122;
constexpr tnumber_field pitch{.id = 110, .setting = "passo", .usual = 1, .decimals = 2};

class tpost_drill_02 : public tstart_hole_run {
 public:
  explicit tpost_drill_02(tpost_job& of)
      : tstart_hole_run(of, {.number = {.point = tpoint_form::padded}, .code_width = 2}) {
    const double typed = pitch.value(job.dialog);
    if (!option(engraves)) return;
    if (!(typed > 0)) throw tpost_error{fault::value_out_of_range, pitch.id};
    engraving_.emplace(typed, [this](const tpoint& place) {
      begin_program();
      post_hole(place);
    });
  }

 private:
  void post_program_start() override { post_g_block(90, 0); }

  void post_hole(const tpoint& place) override {
    post_block([&] {
      post_write_number('X', place.x);
      post_write_number('Y', place.y);
    });
    post_m_block(option(with_m10) ? 10 : 0);
  }

  void post_move(const telement& move) override {
    if (!engraving_) return tstart_hole_run::post_move(move);
    if (!pass.has_twins() && pass.number == 1 && !is_lead(move)) engraving_->collect(move);
  }

  void post_operation_end() override {
    if (engraving_) engraving_->flush();
  }

  void post_sequence_end() override { post_write_m(2); }  // the last line has no end

  std::optional<tdrilled_engraving> engraving_;
};

constexpr const char* kind = R"x(group "Tipo de Usinagem|Machining Type|Tipo de Maquinado|Type d'Usinage"
  radio 120 "Furação|Drill|Taladrado|Perçage" checked
  radio 121 "Gravação|Engraving|Grabado|Gravure"
  edit 110 @pitch unit "(mm)"
)x";
constexpr const char* code = R"(group "Utilizar|Use|Utilizar|Utiliser"
  radio 122 "M10" checked
  radio 123 "M00"
)";

KELVORANE_MACHINE_NAMES("Furação por eletroerosão, com gravação", "Hole-drilling EDM, with engraving",
                        "Taladrado por electroerosión, con grabado", "Perçage par électroérosion, avec gravure");

const tpost_machine machine({.name = "post_drill_02",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .help_number = 242,
                             .writes_report = false,
                             .fields = "",
                             .controls = {number_controls<pitch>(kind), {.description = code}},
                             .make = make_run<tpost_drill_02>});

}  // namespace
}  // namespace kv
