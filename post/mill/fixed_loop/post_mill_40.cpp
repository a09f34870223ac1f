// The fixed depth loop on the variables #1 to #9.
#include "common/text/format.hpp"
#include "post/engine/machine.hpp"
#include "post/mill/fixed_loop/iso_loop_run.hpp"

namespace kv {
namespace {

class tpost_mill_40 : public tiso_loop_run {
 public:
  explicit tpost_mill_40(tpost_job& of) : tiso_loop_run(of, {.number = {.point = tpoint_form::kept}}, '#') {}

 private:
  void post_program_start() override {
    post_write("%\r\nO" + padded_program_number(4));
    post_end_block();
    post_g_block(17, 21, 54, 90);
    post_texts({"#1=20.  (Z TROCA)", "#2=100. (X TROCA)", "#3=100. (Y TROCA)", "#4=1.   (PLANO SEGUR)",
                "#5=-0.5 (PROF FINAL)", "#6=0.5  (PASSE)", "#7=1.   (FOLGA Z)", "#8=0.   (PROF INICIAL)"});
    loop_head = block_number;
    post_texts({"#9=[#8+#7]", "#8=[#8-#6]", "IF [#8 GT #5+0.001] GOTO " + int_to_str(loop_head + 4) + " ", "#8=#5"});
  }
  void post_tool_call() override {
    post_block([&] { post_write_int('T', tool_record.number); });
  }
  void post_plunge(bool first) override {
    if (!first) return tiso_loop_run::post_plunge(first);
    const std::string turn = tool_record.spindle_speed() < 0 ? "M4 " : "M3 ";
    post_texts({"G43 H" + int_to_str(tool_record.number) + " Z#9 " + turn});
    post_feed_down();
  }
  void post_loop_end() override { post_texts({"IF [#8 GT #5+0.001] GOTO " + int_to_str(loop_head) + " "}); }
  void post_program_end() override { post_write("%"); }
};

KELVORANE_MACHINE_NAMES("Fresamento com laço fixo de profundidade, variáveis #",
                        "Milling with a fixed depth loop, # variables",
                        "Fresado con bucle fijo de profundidad, variables #",
                        "Fraisage à boucle de profondeur fixe, variables #");

const tpost_machine machine({.name = "post_mill_40",
                             .names = own_machine_names,
                             .process = machine_mill,
                             .program_number_limit = 5,
                             .help_number = 68,
                             .fields = "edit 103 @program_number width 12\n",
                             .make = make_run<tpost_mill_40>});

}  // namespace
}  // namespace kv
