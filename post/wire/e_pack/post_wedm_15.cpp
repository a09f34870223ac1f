// An ISO wire-EDM machine with E-Pack that has a condition of its own, E0, for the way into a contour.
#include "platform/base/program.hpp"
#include "post/wire/e_pack/e_and_h_run.hpp"
#include "post/wire/wire_controls.hpp"

namespace kv {
namespace {

constexpr int positioning_at_start = 120, line_numbers = 121, entry_condition = 126, programmed_feed = 128;
constexpr te_pack_options options{
    .uv_taper = 122, .e_pack = 125, .automatic_wire = 123, .offset_values = 127, .submersion = 124};
constexpr te_pack_codes codes{
    .thread = 20, .cut = 21, .fill_tank = 78, .empty_tank = 79, .pauses_for_second_pass = false};

class tpost_wedm_15 : public te_and_h_run {
 public:
  explicit tpost_wedm_15(tpost_job& of) : te_and_h_run(of, options, codes) { number_blocks = option(line_numbers); }

 private:
  void post_program_start() override {
    post_text_line("%");
    post_comment(job.sequence_time);
    post_comment_block();
    post_g_block(90);
    post_first_position(option(positioning_at_start) ? "G54 " : "");
  }

  // Unlike the technology 0, which is none, it is written.
  int cutting_condition(int technology) const override {
    return leads_in_ && option(entry_condition) ? -1 : technology;
  }
  void post_line_block(const telement& record, bool exit) override {
    te_and_h_run::post_line_block(record, exit);
    leads_in_ = false;
  }
  void post_feed_of(const telement& move) override {
    if (option(programmed_feed)) post_feed_word(element_feed(move));
  }

  void post_operation_end() override {
    te_and_h_run::post_operation_end();
    leads_in_ = true;
  }
  void post_program_end() override {
    te_and_h_run::post_program_end();
    post_m_block(30);
  }

  bool leads_in_ = true;  // up to the end of the operation's first line
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio ISO, E-Pack, E0", "ISO wire EDM, E-Pack, E0",
                        "Electroerosión por hilo ISO, E-Pack, E0", "Électroérosion à fil ISO, E-Pack, E0");

constexpr std::string_view option_lines = R"lines(  row
    column
      check 120 "Posicionamento no Início|Positioning at Start|Posicionamiento en el Inicio|Positionnement au Début"
      check 121 "Número de Bloco|Block Number|Número de Bloque|Numéro de Bloc"
      check 122 @inclination_with_uv
      check 123 @wire_cut
      check 124 @submersion
    column
      check 125 @e_pack_technology
      check 126 "E-Pack Entrada (E0)|Entry E-Pack (E0)|E-Pack de Entrada (E0)|E-Pack d'Entrée (E0)"
      check 127 "Valor de H no Programa|H Value in the Program|Valor de H en el Programa|Valeur de H dans le Programme"
      check 128 "Avanço Programado|Programmed Feed Rate|Avance Programado|Avance Programmée"
)lines";

const tpost_machine machine({.name = "post_wedm_15",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .help_number = 148,
                             .fields = support_field_only,
                             .controls = {wire_controls(option_lines)},
                             .make = make_run<tpost_wedm_15>});

}  // namespace
}  // namespace kv
