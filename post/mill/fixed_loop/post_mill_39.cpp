// The fixed depth loop on P parameters, which compares with F11 and jumps with G28.
#include "common/text/format.hpp"
#include "post/engine/machine.hpp"
#include "post/mill/fixed_loop/iso_loop_run.hpp"

namespace kv {
namespace {

class tpost_mill_39 : public tiso_loop_run {
 public:
  explicit tpost_mill_39(tpost_job& of) : tiso_loop_run(of, {}, 'P') {}

 private:
  void post_program_start() override {
    post_write("%" + padded_program_number(5));
    post_end_block();
    post_texts({"P1=K20   (Z TROCA)", "P2=K100  (X TROCA)", "P3=K100  (Y TROCA)", "P4=K1    (PLANO SEGUR)",
                "P5=K-0.5 (PROF FINAL)", "P6=K0.5  (PASSE)", "P7=K1    (FOLGA Z)", "P8=K0    (PROF INICIAL)"});
    loop_head = block_number;
    post_texts({"P9=P8 F1 P7", "P8=P8 F2 P6", "P10=P5 F1 K0.001", "P10=F11 P8",
                "G28 N" + int_to_str(loop_head + 6) + " ", "P8=P5 F1 K0", "G5 "});
  }
  void post_tool_call() override {
    register_ = tool_record.comp_register;
    post_texts({"T" + int_to_str(tool_record.number) + "." + int_to_str(tool_record.comp_register) + " "});
  }
  // Register 0 means none: it leaves the last one on.
  void post_same_tool() override {
    if (tool_record.comp_register != 0 && tool_record.comp_register != register_) post_tool_call();
  }
  void post_loop_end() override { post_texts({"P5=F11 P8", "G28 N" + int_to_str(loop_head) + " "}); }

  int register_ = 0;  // of the last call
};

KELVORANE_MACHINE_NAMES("Fresamento com laço fixo de profundidade, parâmetros P",
                        "Milling with a fixed depth loop, P parameters",
                        "Fresado con bucle fijo de profundidad, parámetros P",
                        "Fraisage à boucle de profondeur fixe, paramètres P");

const tpost_machine machine({.name = "post_mill_39",
                             .names = own_machine_names,
                             .process = machine_mill,
                             .program_number_limit = 5,
                             .help_number = 73,
                             .fields = "edit 103 @program_number width 12\n",
                             .make = make_run<tpost_mill_39>});

}  // namespace
}  // namespace kv
