// An ISO lathe with threads in one G76 block, rigid tapping, and G28 or G53 on the way to the next tool.
#include "common/geometry/scalar.hpp"
#include "platform/base/program.hpp"
#include "post/lathe/lathe_controls.hpp"
#include "post/lathe/lathe_run.hpp"

namespace kv {
namespace {

constexpr int orientation_codes[] = {3, 8, 4, 5, 1, 6, 2, 7}, front_orientation_codes[] = {2, 6, 1, 5, 4, 8, 3, 7};

constexpr tlathe_table table{
    .words = {.number = {.point = tpoint_form::kept}, .code_width = 2, .blocks = {.step = 10, .numbered_only = true}},
    .options = {.front_tools = 121,
                .arc_centres = 122,
                .constant_speed = 123,
                .turret = 124,
                .way_to_first_tool = 125,
                .forward_is_m3 = 126,
                .reverse_threads = 127,
                .reference_return = 129},
    .orientation_codes = orientation_codes,
    .front_orientation_codes = front_orientation_codes,
};
constexpr int machine_coordinates = 130;

class tpost_lathe_13 : public tlathe_run {
 public:
  explicit tpost_lathe_13(tpost_job& of) : tlathe_run(of, table) { block_number = 1; }

 private:
  void post_program_start() override {
    post_write("%");
    post_end_block();
    post_write("O" + padded_program_number(4));
    post_comment_line(job.comment);
    post_end_block();
    post_block([&] { post_comment_line(job.sequence_time); });
    post_comment_block();
    post_g_block(99);
  }

  void post_load_tool(tblock_use use) override {
    post_block([&] {
      if (tool_number != 0 && !option(table.options.turret)) post_write_m(1);
      post_comment_line(operation_title);
    });
    post_block(
        [&] {
          post_write_tool(tool_record.number, tool_record.comp_register);
          post_write(settings.lathe_user_block_line("na_troca", use, 0));
          post_comment_line(tool_name);
        },
        true);
  }

  void post_spindle_start(int speed) override {
    if (constant_speed())
      post_block([&] {
        post_write_g(96);
        post_write_speed(whole_number(tool_record.cutting_speed));
      });
    post_block([&] {
      post_write_g(constant_speed() ? 50 : 97);
      post_write_speed(constant_speed() ? tool_record.spindle_limit : speed);
      post_write_m(direction_code());
    });
  }

  void post_rapid_words(const tpoint& to, bool to_tool_change, bool is_last) override {
    if (to_tool_change && is_last && option(machine_coordinates)) post_write_g(53);
    tlathe_run::post_rapid_words(to, to_tool_change, is_last);
  }

  void post_thread() override {
    const tlathe_cycle& thread = cycle_record;
    double last_radius = thread_diameters().last / 2 - thread_taper() * thread.overrun / thread_way();
    for (int i = 0; i < thread.starts; ++i)
      post_block([&] {
        post_write_g(76);
        post_write_int('A', whole_number(rad_to_deg(thread.profile_angle)));
        post_write_number('D', tool_record.pass_depth);
        post_write_number('F', thread.pitch);
        post_write_axis('I', thread_taper());
        post_write_number('K', thread_depth());
        post_write_int('P', 2);
        post_write_int('Q', whole_number(i * 360'000.0 / thread.starts));
        post_write_number('X', last_radius * x_factor);
        post_write_number('Z', thread_end());
      });
  }

  void post_tap() override {
    if (!cycle_record.floating_holder)
      post_block([&] {
        post_write_m(29);
        post_write_speed(spindle_speed);
      });
    post_block([&] {
      post_write_g(84);
      post_write_axis('X', cycle_record.end);
      post_write_number('R', cycle_record.approach);
      post_write_number('F', cycle_record.pitch);
    });
    post_g_block(80);
  }

  void post_drill() override {
    post_block([&] {
      post_write_g(83);
      post_write_axis('X', drilled_end());
      post_write_number('R', 0);
      post_write_number('Q', peck());
      post_write_number('F', tool_record.feed_1);
    });
    post_g_block(80);
  }

  void post_program_end() override {
    tlathe_run::post_program_end();
    post_write("%");
    post_end_block();
  }
};

KELVORANE_MACHINE_NAMES("Torno ISO, G76 em um bloco", "ISO lathe, one-block G76", "Torno ISO, G76 en un bloque",
                        "Tour ISO, G76 en un bloc");

const tpost_machine machine({.name = "post_lathe_13",
                             .names = own_machine_names,
                             .process = maq_torno,
                             .comment_limit = 60,
                             .program_number_limit = 4,
                             .help_number = 160,
                             .controls = {lathe_controls(R"(  check 121 @x_plus_front
  check 122 @arcs_with_ik
  check 123 @constant_cutting_speed
  check 124 @tools_tower
  check 125 @tool_positioning_at_start
  check 126 @m3_standard_direction
  check 127 @inverse_rotation_for_threading
)"),
                                          {.description = R"(group @tool_change
  radio 128 @standard checked
  radio 129 "G28"
  radio 130 "G53"
)"}},
                             .make = make_run<tpost_lathe_13>});

}  // namespace
}  // namespace kv
