// A Fagor-type lathe in two languages: cycles with parameters P0, P1 ..., or for the models 8035 and 8055 with letters.
#include "common/geometry/foundations.hpp"
#include "common/text/format.hpp"
#include "platform/base/program.hpp"
#include "post/lathe/lathe_controls.hpp"
#include "post/lathe/lathe_run.hpp"

#include <cmath>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace kv {
namespace {

constexpr int x_diameter = 121, change_with_m6 = 126, model_8055 = 127, line_numbers = 131;

constexpr tlathe_table table{
    .words = {.blocks = {.step = 5}},
    .options = {.front_tools = 122,
                .arc_centres = 123,
                .constant_speed = 124,
                .turret = 125,
                .way_to_first_tool = 128,
                .forward_is_m3 = 130,
                .reverse_threads = 129},
    .dwell = 'K',
};

class tpost_lathe_12 : public tlathe_run {
 public:
  explicit tpost_lathe_12(tpost_job& of) : tlathe_run(of, table), letters(option(model_8055)) {
    number_blocks = !letters || option(line_numbers);
    if (!option(x_diameter)) x_factor /= 2;
    if (!letters) return;
    words.number.decimals = 4;
    words.comment_open = "; ";
    words.comment_close = "";
  }

 private:
  void post_program_start() override {
    post_write("%");
    if (letters) replace_char(job.comment, ',', '.');
    post_write(letters ? upper_str(job.comment).append(",--MX,") : padded_program_number(5));
    post_end_block();
    block_number = 0;
    if (!letters && !job.comment.empty()) post_block([&] { post_comment_line(job.comment); });
    post_block([&] { post_comment_line(job.sequence_time); });
    post_comment_block();
    post_g_block(71, 90, 95);
  }

  void post_load_tool(tblock_use /*use*/) override {
    post_block([&] { post_comment_line(operation_title); });
    if (tool_number != 0 && !option(table.options.turret)) post_m_block(1);
    post_block([&] {
      post_write_tool(tool_record.number, tool_record.comp_register);
      if (option(change_with_m6)) post_write_m(6);
      post_comment_line(tool_name);
    });
  }

  void post_write_tool(int tool, int offset) override {
    std::string word = "T";
    append_integer(word, tool, 2);
    word += letters ? " D" : ".";
    append_integer(word, offset, 2);
    post_write(word += ' ');
    tool_number = tool, tool_offset = offset;
  }

  void post_spindle_start(int speed) override {
    if (constant_speed()) {
      post_block([&] {
        post_write_g(92);
        post_write_speed(tool_record.spindle_limit);
      });
      speed = post_css_rpm((tool_record.largest_radius + tool_record.smallest_radius) / 2);
    }
    post_block([&] {
      post_write_g(constant_speed() ? 96 : 97);
      post_write_speed(constant_speed() ? whole_number(tool_record.cutting_speed) : speed);
      if (option(spindle_ranges) && settings.gears() == gears_by_program)
        post_write(settings.lathe_spindle_range(speed).code_1 + " ");
      post_write_m(direction_code());
    });
  }

  // Tapping and threads with several starts need letters.
  bool has_cycle() const override {
    return letters ||
           (cycle_record.cycle != cfx_rosmac && (cycle_record.cycle != cfx_roscar || cycle_record.starts < 2));
  }

  void post_thread() override {
    const tlathe_cycle& thread = cycle_record;
    auto [first, last] = thread_diameters();
    double slope = sign_tol(last) * tangent(thread.taper_angle), length = std::fabs(double{thread.end} - thread.start);
    double start_x = x_factor * (first / 2 - slope * (length + thread.approach));
    double end_x = x_factor * (first / 2 + slope * thread.overrun);
    double depth = x_direction() * (first - last) / 2, pass = tool_record.pass_depth, last_pass = thread_depth() / 5;
    double angle = rad_to_deg(thread.profile_angle);
    if (!letters)
      return post_parameters(86, {{0, start_x},
                                  {1, start_point.x},
                                  {2, end_x},
                                  {3, thread_end()},
                                  {4, depth},
                                  {5, pass},
                                  {6, last_pass},
                                  {7, pass / 2},
                                  {10, thread.pitch},
                                  {11, 0},
                                  {12, angle}});
    for (int i = 0; i < thread.starts; ++i)
      post_block([&] {
        post_letters(86, {{'X', start_x},
                          {'Z', start_point.x},
                          {'Q', end_x},
                          {'R', thread_end()},
                          {'I', depth},
                          {'B', pass},
                          {'E', pass / 2},
                          {'D', last_pass},
                          {'L', 0},
                          {'C', -thread.pitch},
                          {'A', angle / 2.2}});
        if (thread.starts > 1) post_write_number('W', i * 360.0 / thread.starts);
      });
  }

  void post_tap() override {
    double start = cycle_record.start, approach = cycle_record.approach;
    post_cycle_feed(cycle_record.pitch);
    post_block([&] {
      post_letters(
          83,
          {{'X', 0}, {'Z', start}, {'I', cycle_record.end - start - approach}, {'B', 0}, {'D', approach}, {'K', 0}});
    });
  }

  void post_drill() override {
    double start = cycle_record.start, approach = cycle_record.approach, end = drilled_end();
    post_cycle_feed(tool_record.feed_1);
    if (!letters)
      return post_parameters(83, {{0, 0},
                                  {1, start},
                                  {4, position.x - end},
                                  {5, peck()},
                                  {6, approach},
                                  {15, 0},
                                  {16, approach},
                                  {17, approach}});
    post_block([&] {
      post_letters(83, {{'X', 0},
                        {'Z', start},
                        {'I', start - end},
                        {'B', peck()},
                        {'D', approach},
                        {'K', 0},
                        {'H', 0},
                        {'C', approach}});
    });
  }

  void post_cycle_feed(double feed_per_turn) {
    post_block([&] { post_write_number('F', feed_per_turn); });
  }
  void post_parameters(int code, std::initializer_list<std::pair<int, double>> parameters) {
    post_block([&] {
      post_write_g(code);
      for (auto [number, value] : parameters) {
        post_write(std::string(1, 'P').append(int_to_str(number)).append("="));
        post_write_number('K', value);
      }
    });
  }
  void post_letters(int code, std::initializer_list<std::pair<char, double>> values) {
    post_write_g(code);
    for (auto [letter, value] : values) post_write_number(letter, value);
  }

  const bool letters;
};

KELVORANE_MACHINE_NAMES("Torno tipo Fagor, 8035/8055", "Fagor-type lathe, 8035/8055", "Torno tipo Fagor, 8035/8055",
                        "Tour type Fagor, 8035/8055");

const tpost_machine machine({.name = "post_lathe_12",
                             .names = own_machine_names,
                             .process = maq_torno,
                             .comment_limit = 30,
                             .program_number_limit = 5,
                             .help_number = 157,
                             .controls = {lathe_controls(R"(  check 121 @x_diameter
  check 122 @x_plus_front
  check 123 @arcs_with_ik
  check 124 @constant_cutting_speed
  check 125 @tools_tower
  check 126 @change_with_m6
  check 127 "8035/8055"
  check 128 @tool_positioning_at_start
  check 129 @inverse_rotation_for_threading
  check 130 @m3_standard_direction
  check 131 @line_number
)")},
                             .make = make_run<tpost_lathe_12>});

}  // namespace
}  // namespace kv
