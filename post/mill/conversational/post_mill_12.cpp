// A machining centre with a Heidenhain-type control: cycles 200 to 207, tools made ready in the magazine, and a rotary
// table that is clamped by M codes.
#include "platform/base/program.hpp"
#include "post/mill/conversational/conversational_run.hpp"
#include "post/mill/rotary_controls.hpp"

namespace kv {
namespace {

constexpr int end_of_cuts = 120, prepares_tools = 123;

class tpost_mill_12 : public tconversational_run {
 public:
  explicit tpost_mill_12(tpost_job& of)
      : tconversational_run(of, conversational_table({.first_move_in_z = 121, .depth_loop = 122}), end_of_cuts) {
    words.number.decimals = 4;
  }

 private:
  void post_program_start() override {
    post_program_frame("BEGIN PGM");
    post_block([&] { post_comment_line(job.comment); });
    post_block([&] { post_comment_line(job.sequence_time); });
    post_comment_block();
    post_blank_form();
  }

  void post_load_tool() override {
    post_m_block(5);
    post_block([&] {
      post_tool_call();
      post_comment_line(tool_record.name);
    });
    if (option(prepares_tools)) post_next_tool();
    post_comment(tool_size_text());
    post_block([&] { post_spindle_on(); });
    if (rotary.rotary_mode()) post_m_block(11);
  }
  void post_operation_end() override {
    if (rotary.rotary_mode()) post_m_block(10);
  }

  void post_tap(const thole& hole) override {
    if (cycle_record.full_retract) return tconversational_run::post_tap(hole);
    post_cycle("207 ROSCADO RIGIDO NOVO", {safety_line(),
                                           depth_line(hole),
                                           {239, signed_pitch(hole), "AVANCO DE RETROCESSO"},
                                           surface_line(hole),
                                           retract_line(hole)});
  }

  void post_program_end() override {
    post_tool_change_retract(true);
    post_change_position(30);
    post_program_frame("END PGM");
    post_fill_blank_form();
  }
};

KELVORANE_MACHINE_NAMES("Fresamento tipo Heidenhain, conversacional, magazine",
                        "Heidenhain-type milling, conversational, magazine",
                        "Fresado tipo Heidenhain, conversacional, almacén",
                        "Fraisage type Heidenhain, conversationnel, magasin");

const tpost_machine machine({.name = "post_mill_12",
                             .names = own_machine_names,
                             .process = machine_mill,
                             .program_number_limit = 8,
                             .help_number = 86,
                             .controls = {{.description = R"(group @options
  check 120 "M90"
  check 121 @first_movement_in_z
  check 122 @parameterize
  check 123 @pre_position_magazine
)"},
                                          rotary_controls()},
                             .make = make_run<tpost_mill_12>});

}  // namespace
}  // namespace kv
