// An ISO mill whose depth loops count in the user variables AA1 to AA4.
#include "platform/base/program.hpp"
#include "post/mill/milling_run.hpp"
#include "post/mill/rotary_controls.hpp"

namespace kv {
namespace {

constexpr tmilling_table table{
    .options = {.line_numbers = 120, .arc_centres = 121, .magazine = 122, .first_move_in_z = 123, .depth_loop = 124},
    .loop = {.top = "AA1=@ ",
             .step = "AA2=@ ",
             .bottom = "AA3=@ ",
             .approach = "AA4=@+AA1",
             .next_level = "AA1=AA1-AA2",
             .at_approach = "=AA4",
             .at_level = "=AA1 ",
             .above_level = "=AA1+@ ",
             .again = "IF [AA1 GT AA3] N@ "},
    .length_offset_code = 56,
};

class tpost_mill_24 : public tmilling_run {
 public:
  explicit tpost_mill_24(tpost_job& of) : tmilling_run(of, table) {}

 private:
  void post_program_start() override {
    post_write("O" + padded_program_number(4));
    post_end_block();
    block_number = 1;
    post_block([&] {
      post_write_g(17, 21, 90, 94);
      post_comment_line(job.comment);
    });
    post_block([&] { post_comment_line(job.sequence_time); });
    post_comment_block();
    post_block([&] {
      post_write_g(15);
      post_write_code('H', 1);
    });
  }

  void post_load_tool() override {
    if (tool_number != 0) {
      post_tool_change_retract(false);
      if (!magazine) post_rapid_xy_position();
      time.time_add_tool_change();
    }
    post_block([&] {
      post_write_code('T', tool_record.number);
      post_write_m(6);
      post_comment_line(tool_record.name);
    });
    post_block([&] {
      post_write_speed();
      post_comment_line(tool_size_text());
    });
  }

  // The register of the cutter's radius stands with G41 and G42.
  void post_set_compensation(tipo_compen side) override {
    bool changes = side != comp_side;
    tmilling_run::post_set_compensation(side);
    if (changes && (side == cp_esq || side == cp_dir)) post_write_code('D', tool_record.comp_register);
  }

  void post_approach_words(int tool) override {
    forced([&] { post_set_motion(rapido); });
    if (tool != 0 && tool != length_offset) post_tool_length(tool);
    post_write_axis('Z', info_record.plane_1);
  }

  void post_plunge_words(int tool) override {
    if (tool != length_offset) post_tool_length(tool);
    else forced([&] { post_set_motion(rapido); });
  }

  void post_cycle_start() override {
    post_block([&] {
      post_write_g(71);
      post_write_axis('Z', info_record.plane_2);
    });
  }

  void end_cycle(double cycle_feed) {
    if (cycle_record.dwell != 0) post_write_number('P', cycle_record.dwell);
    post_write_number('F', cycle_feed);
  }

  void post_drill(const thole& hole) override {
    post_write_g(pecks(hole) ? 83 : cycle_record.dwell == 0 ? 81 : 82);
    post_hole_words(hole);
    if (pecks(hole)) post_write_number('Q', cycle_record.largest_peck);
    end_cycle(cycle_record.feed);
    post_write_m(53);
  }

  void post_bore(const thole& hole) override {
    bool down = cycle_record.feed_down, up = cycle_record.feed_up;
    if (down && up) post_write_g(cycle_record.dwell == 0 ? 85 : 89);
    else if (down) post_write_g(86);
    else if (up) post_write_g(87);
    post_hole_words(hole);
    if (up && !down) post_write_axis('I', -0.01 * hole.radius);
    end_cycle(cycle_record.feed);
    if (down && up && cycle_record.second_feed != cycle_record.feed) {
      post_write("F");
      post_write_number('A', cycle_record.second_feed);
    }
    post_write_m(53);
  }

  void post_tap(const thole& hole) override {
    int code = cycle_record.reverse ? 74 : 84;
    post_write_g(cycle_record.full_retract ? code : 200 + code);
    post_hole_words(hole);
    post_write_number('F', tapping_feed(hole));
    post_write_m(53);
  }

  void post_program_end() override {
    post_tool_change_retract(true);
    post_rapid_xy_position();
    post_m_block(30);
    post_block([&] { post_write("%"); });
  }
};

KELVORANE_MACHINE_NAMES("Fresamento ISO, variáveis AA", "ISO milling, AA variables", "Fresado ISO, variables AA",
                        "Fraisage ISO, variables AA");

const tpost_machine machine({.name = "post_mill_24",
                             .names = own_machine_names,
                             .process = maq_fresa,
                             .comment_limit = 20,
                             .program_number_limit = 4,
                             .help_number = 65,
                             .controls = {{.description = R"(group @options
  check 120 @line_number
  check 121 @arcs_with_ij
  check 122 @magazine
  check 123 @first_movement_in_z
  check 124 @parameterize
)"},
                                          rotary_controls()},
                             .make = make_run<tpost_mill_24>});

}  // namespace
}  // namespace kv
