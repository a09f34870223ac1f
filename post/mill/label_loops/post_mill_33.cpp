// A mill with variables %1 to %4, loops of IF, GOTO and ENDIF, and cycles with small letters.
#include "post/mill/label_loops/label_loop_run.hpp"
#include "post/mill/rotary_controls.hpp"

namespace kv {
namespace {

const tmilling_table table{
    .words = {.number = {.point = tpoint_form::kept}, .code_width = 2, .comment_open = "(", .comment_close = ")"},
    .options = {.line_numbers = 120, .arc_centres = 121, .first_move_in_z = 122, .depth_loop = 123},
    .loop = {.start = "%1=@ \n%2=@ \n%3=@ ",
             .label = "&RET@ ",
             .approach = "%4=(@+%1)",
             .next_level = "%1=(%1-%2)",
             .at_approach = "%4",
             .at_level = "%1 ",
             .above_level = {"(%1+@) "},
             .again = "IF %1.gt.(%3+0.001)\nGOTO &RET@ \nENDIF"},
    .compensation = {.off_behind_label = true},
};

class tpost_mill_33 : public tlabel_loop_run {
 public:
  explicit tpost_mill_33(tpost_job& of) : tlabel_loop_run(of, table, '-') {}

 private:
  void post_program_start() override {
    block_number = 1;
    post_head_comments();
    post_blocks("G17 Q1\nG71 G90 ");
  }
  void post_program_end() override { post_last_blocks(30); }

  // The control itself takes the tool away.
  void post_load_tool() override {
    post_block([&] { post_named_tool(true); });
    post_speed_block();
    time.time_add_tool_change();
  }
  // A path switches compensation off before its first move in X and Y.
  void post_operation_start() override {
    if (starts_in_z() && !cycle_active()) post_coolant_block(tool_record.coolant);
    else tmilling_run::post_operation_start();
  }

  // Here it is the short arc that has the negative radius.
  void post_arc_radius(double radius) override { post_write_number('R', -radius); }
  void post_helix(const telement& record) override {
    dialect.compensation.off_alone = false;
    tmilling_run::post_helix(record);
    dialect.compensation.off_alone = true;
  }

  void post_cycle_head(int code, const thole& hole) {
    post_write_g(code);
    post_hole_xy(hole);
    post_write_number('r', double{hole.top} + info_record.distance);
    post_write_number('e', hole.bottom);
  }
  void post_drill(const thole& hole) override {
    post_cycle_head(pecks(hole) ? 83 : 82, hole);
    if (pecks(hole)) post_write_number('d', cycle_record.largest_peck);
    if (dwells()) post_write_number('h', cycle_record.dwell);
    post_write_number('f', cycle_record.feed);
  }
  void post_bore(const thole& hole) override {
    if (!cycle_record.feed_down) refuse(fault::no_such_cycle);
    post_cycle_head(cycle_record.feed_up ? 85 : 86, hole);
    if (dwells() && cycle_record.feed_up) post_write_number('h', cycle_record.dwell);
    post_write_number('f', cycle_record.feed);
  }
  void post_tap(const thole& hole) override {
    post_cycle_head(84, hole);
    post_write_number('f', tapping_feed(hole));
  }
};

KELVORANE_MACHINE_NAMES("Fresamento com variáveis %, IF e GOTO", "Milling with % variables, IF and GOTO",
                        "Fresado con variables %, IF y GOTO", "Fraisage à variables %, IF et GOTO");

const tpost_machine machine({.name = "post_mill_33",
                             .names = own_machine_names,
                             .process = machine_mill,
                             .comment_limit = 20,
                             .help_number = 55,
                             .fields = "edit 102 @comment width 40\n",
                             .controls = {{.description = R"(group @options
  check 120 @line_number
  check 121 @arcs_with_ij
  check 122 @first_movement_in_z
  check 123 @parameterize
)"},
                                          rotary_controls()},
                             .make = make_run<tpost_mill_33>});

}  // namespace
}  // namespace kv
