// A hole-drilling EDM machine with the fixed cycles G81 and G83, and a W axis for the height of the electrode's guide.
#include "common/text/expression.hpp"
#include "post/engine/number_fields.hpp"
#include "post/start_holes/start_hole_run.hpp"

#include <cmath>

namespace kv {
namespace {

constexpr int through = 120;

constexpr tnumber_field height_field(int id, const char* setting, double usual) {
  return {.id = id,
          .setting = setting,
          .usual = usual,
          .decimals = 1,
          .no_number = fault::not_a_number,
          .read = text_to_real};
}
constexpr tnumber_field depth = height_field(110, "Prof", -10);
constexpr tnumber_field technology{
    .id = 111, .setting = "Tecn", .usual = 1, .whole = true, .no_number = fault::not_a_number, .read = read_whole};
constexpr tnumber_field drilling_height = height_field(112, "WUsin", 0);
constexpr tnumber_field final_height = height_field(113, "WFinal", 100);

class tpost_drill_03 : public tstart_hole_run {
 public:
  explicit tpost_drill_03(tpost_job& of) : tstart_hole_run(of, {.code_width = 2}) {}

 private:
  void post_hole(const tpoint& place) override {
    if (!last_) return post_first_hole(place);
    post_block([&] {
      post_changed('X', place.x, last_->x);
      post_changed('Y', place.y, last_->y);
    });
  }

  // Only a program with holes has a head.
  void post_first_hole(const tpoint& place) {
    post_head();
    post_block([&] { post_code_at(0, place); });
    post_block([&] { post_write_number('W', drilling_height_); });
    post_m_block(85);
    post_block([&] {
      post_code_at(option(through) ? 81 : 83, place);
      post_write_number('Z', depth_);
    });
    last_ = place;
  }

  void post_head() {
    post_block([&] {
      post_write("O" + padded_program_number(4));
      post_comment_line(job.comment);
    });
    post_comment(job.sequence_time);
    post_g_block(21, 90, 54);
    post_block([&] { post_write_int('E', technology_); });
  }

  void post_sequence_end() override {
    post_block([&] {
      post_write_g(0);
      post_write_number('W', final_height_);
    });
    post_m_block(30);
  }

  void post_code_at(int g_code, const tpoint& place) {
    post_write_g(g_code);
    post_write_number('X', place.x);
    post_write_number('Y', place.y);
  }

  void post_changed(char letter, double value, double& last) {
    constexpr double smallest_step = 0.0005;
    if (std::fabs(value - last) < smallest_step) return;
    post_write_number(letter, value);
    last = value;
  }

  const double depth_ = depth.value(job.dialog);
  const int technology_ = whole_number(technology.value(job.dialog));
  const double drilling_height_ = drilling_height.value(job.dialog);
  const double final_height_ = final_height.value(job.dialog);
  std::optional<tpoint> last_;  // as written in the cycle
};

constexpr const char* kind = R"(group "Tipo de Furação|Drilling Type|Tipo de Taladrado|Type de Perçage"
  radio 120 "Passante|Through|Pasante|Débouchant" checked
  radio 121 "Cego|Blind|Ciego|Borgne"
)";
constexpr const char* data = R"x(group "Dados da Furação|Drilling Data|Datos del Taladrado|Données de Perçage"
  edit 110 "Profundidade|Depth|Profundidad|Profondeur" unit "(mm)"
  edit 111 @technology
group "Altura W|W Height|Altura W|Hauteur W"
  edit 112 "Usinagem|Machining|Maquinado|Usinage" unit "(mm)"
  edit 113 "Final|Final|Final|Finale" unit "(mm)"
)x";

KELVORANE_MACHINE_NAMES("Furação por eletroerosão, G81/G83", "Hole-drilling EDM, G81/G83",
                        "Taladrado por electroerosión, G81/G83", "Perçage par électroérosion, G81/G83");

const tpost_machine machine({.name = "post_drill_03",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .help_number = 243,
                             .writes_report = false,
                             .controls = {{.description = kind},
                                          number_controls<depth, technology, drilling_height, final_height>(data)},
                             .make = make_run<tpost_drill_03>});

}  // namespace
}  // namespace kv
