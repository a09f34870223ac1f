// A hole-drilling EDM machine that takes its drilling data once, in a block G231, and then a line for each hole.
#include "post/engine/number_fields.hpp"
#include "post/start_holes/start_hole_run.hpp"
#include "post/window/dialog_job.hpp"

namespace kv {
namespace {

constexpr std::string_view name = "post_drill_01";

constexpr tnumber_field thickness{.id = 110, .setting = "H", .usual = 50};
constexpr tnumber_field reverse{.id = 111, .setting = "C", .usual = 0.2};
constexpr tnumber_field extra_depth{.id = 112, .setting = "B", .usual = 3};
constexpr tnumber_field rise{.id = 113, .setting = "R", .usual = 10};
constexpr tnumber_field condition{.id = 116, .setting = "CodE", .usual = 10, .whole = true, .read = read_whole};
constexpr tnumber_field drill_feed{.id = 117, .setting = "F", .usual = 100, .whole = true, .read = read_whole};

class tpost_drill_01 : public tstart_hole_run {
 public:
  explicit tpost_drill_01(tpost_job& of)
      : tstart_hole_run(of, {.number = {.point = tpoint_form::padded}, .code_width = 2}) {}

 private:
  void post_program_start() override {
    post_g_block(201);
    post_block([&] {
      post_write_g(90);
      post_zeros("XYR");
    });
    post_block([&] {
      post_write_g(230);
      post_write_int('E', condition_);
    });
    post_block([&] { post_drilling_data(); });
  }

  void post_drilling_data() {
    post_write_g(231);
    post_write_number('H', thickness_);
    post_write_number('C', reverse_);
    post_write_number('B', extra_depth_);
    post_zeros("K");
    post_write_number('R', rise_);
    post_write_int('P', 1);
    post_zeros("IJ");
    post_write_int('F', feed_);
    post_write_int('Q', 0);
    post_zeros("A");
    post_write("S0");
  }

  void post_hole(const tpoint& place) override {
    post_block([&] {
      post_write_number('X', place.x);
      post_write_number('Y', place.y);
      post_zeros("ZWAB");
    });
  }

  void post_sequence_end() override { post_write_m(2); }  // the last line has no end

  void post_zeros(std::string_view letters) {
    for (char letter : letters) post_write_number(letter, 0);
  }

  const float thickness_ = static_cast<float>(thickness.value(job.dialog));
  const float reverse_ = static_cast<float>(reverse.value(job.dialog));
  const float extra_depth_ = static_cast<float>(extra_depth.value(job.dialog));
  const float rise_ = static_cast<float>(rise.value(job.dialog));
  const int condition_ = whole_number(condition.value(job.dialog));
  const int feed_ = whole_number(drill_feed.value(job.dialog));
};

// The window keeps nothing while a field is wrong; this machine keeps the fields before that one.
std::unique_ptr<tpost_run> make_drilling_run(tpost_job& job) {
  try {
    return make_run<tpost_drill_01>(job);
  } catch (const tpost_error& wrong) {
    tregistry_key key = post_settings(name, true);
    for (const tnumber_field& field : {thickness, reverse, extra_depth, rise, condition})
      if (field.id < wrong.control) field.save(job.dialog, key);
    throw;
  }
}

constexpr const char* parameters = R"x(group "Parâmetros|Parameters|Parámetros|Paramètres"
  edit 110 "Espessura (H)|Thickness (H)|Espesor (H)|Épaisseur (H)" unit "(mm)"
  edit 111 "Comp. Reverso (C)|Reverse Compensation (C)|Comp. Inversa (C)|Comp. Inverse (C)"
  edit 112 "Profundidade Extra (B)|Extra Depth (B)|Profundidad Extra (B)|Surprofondeur (B)" unit "(mm)"
  edit 113 "Aumento de Altura (R)|Height Increase (R)|Aumento de Altura (R)|Surélévation (R)" unit "(mm)"
  edit 116 "Código E|E Code|Código E|Code E"
  edit 117 "Avanço (F)|Feed (F)|Avance (F)|Avance (F)"
)x";

KELVORANE_MACHINE_NAMES("Furação por eletroerosão, G231", "Hole-drilling EDM, G231",
                        "Taladrado por electroerosión, G231", "Perçage par électroérosion, G231");

const tpost_machine machine(
    {.name = name,
     .names = own_machine_names,
     .process = machine_wire,
     .help_number = 241,
     .writes_report = false,
     .fields = "",
     .controls = {number_controls<thickness, reverse, extra_depth, rise, condition, drill_feed>(parameters)},
     .make = make_drilling_run});

}  // namespace
}  // namespace kv
