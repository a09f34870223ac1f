// A machining centre with a Fanuc-type control: macro variables #1 to #4, tools made ready in the magazine, a rotary
// table that is clamped by M codes, and high-speed cutting.
#include "platform/base/program.hpp"
#include "post/mill/milling_run.hpp"
#include "post/mill/rotary_controls.hpp"

#include <algorithm>
#include <cstdlib>
#include <string>

namespace kv {
namespace {

constexpr t_eixos axis_choices[] = {eixosXYZ, eixosXZ_Y, eixosYZX, eixos_YZ_X};

constexpr tmilling_table table{
    .words = {.number = {.point = tpoint_form::kept}, .code_width = 2, .blocks = {.step = 5}},
    .options = {.line_numbers = 120, .arc_centres = 121, .first_move_in_z = 122, .depth_loop = 123},
    .loop = {.top = "#1=@ ",
             .step = "#2=@ ",
             .bottom = "#3=@ ",
             .approach = "#4=[@+#1]",
             .next_level = "#1=[#1-#2]",
             .at_approach = "#4",
             .at_level = "#1 ",
             .above_level = "[#1+@] ",
             .again = "IF [#1 GT #3+0.001] GOTO @ "},
    .radius_offset_at_approach = true,
    .axes = axis_choices,
};
constexpr int high_speed = 124, high_speed_level = 119;

class tpost_mill_04 : public tmilling_run {
 public:
  explicit tpost_mill_04(tpost_job& of) : tmilling_run(of, table) {
    block_number = 1;
    magazine = true;
  }

 private:
  void post_program_start() override {
    post_write("%");
    post_end_block();
    post_write("O" + padded_program_number(4));
    post_comment_line(job.comment);
    post_end_block();
    post_comment_line(job.sequence_time);
    post_end_block();
    post_comment_block();
    post_g_block(axes.plane_code, 21, 40, 49, 54, 90);
    block_number = 1;
  }

  void post_load_tool() override {
    int tool = tool_record.number;
    if (tool_number != 0) post_tool_change_retract(false);
    time.time_add_tool_change();
    if (tool_number == 0) post_tool_block(tool);
    post_block([&] {
      post_write_m(6);
      post_write_code('T', tool);
      post_comment_line(tool_record.name);
    });
    post_block([&] {
      post_write_speed();
      post_comment_line(tool_size_text());
    });
    if (rotary.rotary_mode()) post_m_block(56);
    if (option(high_speed)) post_block([&] { post_write("G05.1 Q1 R" + std::to_string(hsm_level_) + " "); });

    if (int next_tool = tool_to_prepare(); next_tool != 0) post_tool_block(next_tool);
  }
  void post_tool_block(int tool) {
    post_block([&] { post_write_code('T', tool); });
  }

  void post_tool_change_retract(bool at_end) override {
    if (option(high_speed)) post_block([&] { post_write("G05.1 Q0"); });
    tmilling_run::post_tool_change_retract(at_end);
  }

  void post_index_table(double angle) override {
    post_m_block(56);
    tmilling_run::post_index_table(angle);
    post_m_block(55);
  }
  void post_operation_end() override {
    if (rotary.rotary_mode()) post_m_block(55);
  }

  void post_write_rotary(char axis, double coordinate, bool first) override {
    bool change = rotary.incremental && !first;
    if (change) post_write("G91 ");
    post_write_axis(axis, coordinate);
    if (change) post_write("G90 ");
  }

  void post_cycle_start() override { post_g_block(98); }

  void post_drill_point(const thole& hole) override {
    bool rigid = cycle_record.cycle == cfx_roscar && !cycle_record.full_retract;
    if (rigid)
      post_block([&] {
        post_write_m(29);
        post_write_int('S', std::abs(spindle_speed));
      });
    tmilling_run::post_drill_point(hole);
  }

  void post_dwell() { post_write_int('P', whole_number(cycle_record.dwell * 1000.0)); }

  void post_drill(const thole& hole) override {
    bool waits = cycle_record.dwell != 0;
    if (pecks(hole)) post_write_g(cycle_record.full_retract ? 83 : 73);
    else post_write_g(waits ? 82 : 81);
    post_hole_words(hole);
    if (pecks(hole)) post_write_number('Q', cycle_record.largest_peck);
    else if (waits) post_dwell();
    post_write_number('F', cycle_record.feed);
  }

  void post_bore(const thole& hole) override {
    bool waits = cycle_record.dwell != 0;
    int code = 0;
    if (cycle_record.feed_down) code = cycle_record.feed_up ? (waits ? 89 : 85) : (waits ? 76 : 86);
    else if (cycle_record.feed_up) code = 87;
    if (code != 0) post_write_g(code);
    post_hole_words(hole);
    if (code == 87 || code == 76) post_write_number('Q', 0.01 * hole.radius);
    if (waits || code == 86) post_dwell();
    post_write_number('F', cycle_record.feed);
  }

  void post_tap(const thole& hole) override {
    post_write_g(cycle_record.reverse ? 74 : 84);
    post_hole_words(hole);
    post_write_number('F', tapping_feed(hole));
  }

  void post_program_end() override {
    post_tool_change_retract(true);
    post_rapid_xy_position();
    post_m_block(30);
    post_write("%");
    post_end_block();
  }

  const int hsm_level_ = std::max(job.dialog.selected(high_speed_level), 0) + 1;
};

KELVORANE_MACHINE_NAMES("Fresamento tipo Fanuc, ISO, G05.1", "Fanuc-type milling, ISO, G05.1",
                        "Fresado tipo Fanuc, ISO, G05.1", "Fraisage type Fanuc, ISO, G05.1");

const tpost_machine machine(
    {.name = "post_mill_04",
     .names = own_machine_names,
     .process = maq_fresa,
     .comment_limit = 60,
     .program_number_limit = 6,
     .help_number = 93,
     .controls = {{.description = R"(group @options
  check 120 @line_number
  check 121 @arcs_with_ij
  check 122 @first_movement_in_z
  check 123 @parameterize
  row
    check 124 "G05.1"
    combo 119 "R" width 3 entries "1" "2" "3" "4" "5" "6" "7" "8" "9" "10"
)",
                   .load = [](tdialog& dialog,
                              const tregistry_key& key) { dialog.select(high_speed_level, key.read_int("Rx", 1) - 1); },
                   .save = [](const tdialog& dialog,
                              tregistry_key& key) { key.write_int("Rx", dialog.selected(high_speed_level) + 1); }},
                  axes_controls(axis_choices),
                  rotary_controls()},
     .make = make_run<tpost_mill_04>});

}  // namespace
}  // namespace kv
