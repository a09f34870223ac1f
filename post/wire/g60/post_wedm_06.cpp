// A wire-EDM machine with G60 and G61 that chooses its cutting conditions by E words.
#include "platform/base/program.hpp"
#include "post/wire/g60/g60_run.hpp"
#include "post/wire/wire_controls.hpp"

#include <utility>

namespace kv {
namespace {

constexpr int e_pack = 123, model_aw = 133;
constexpr tg60_options options{
    .line_numbers = 120, .offset_values = 121, .verify_radii = 122, .force_pairs = 124, .offsets_first = 125};

class tpost_wedm_06 : public tg60_run {
 public:
  explicit tpost_wedm_06(tpost_job& of) : tg60_run(of, options) { threads_itself = option(model_aw); }

 private:
  const std::string separating_line_ = std::string(dashes) + "\r\n";

  std::string offset_table() const override { return "H000=0.000\r\n" + offset_lines + separating_line_; }

  void post_program_start() override {
    post_part(head, [&] {
      if (offsets_first && !defines_offsets) post_first_offsets();
      post_document_comments();
      if (!defines_offsets) post_write(separating_line_);
    });
    post_g_block(90);
    post_block([&] {
      post_write_g(54);
      post_origin_words(true);
    });
  }

  void post_contour_head() override {
    thread_upright_wire();
    begin_operation();
    post_comment(operation_title);
    post_guides_start();
  }

  void post_thread_block(bool askew) override {
    if (askew) post_comment(message(thread_the_wire));
    if (threads_itself && !askew) post_m_block(20);
    else post_halt();
  }
  void post_cut_block() override {
    if (threads_itself) return post_m_block(21);
    post_comment(message(cut_the_wire));
    post_halt();
  }

  void post_line_condition(const telement& line) override {
    if (!last_element) post_set_condition(move_technology(line));
  }
  void post_arc_condition(const telement& arc) override { post_set_condition(move_technology(arc)); }
  void post_set_condition(int technology) override {
    if (!(option(e_pack) || names_passes) || technology == last_condition) return;
    if (!std::exchange(pump_on_, true)) post_pump_codes(84, 86);
    post_block([&] { post_write_int('E', technology, 4); });
    last_condition = technology;
  }

  void post_operation_end() override {
    tg60_run::post_operation_end();
    if (std::exchange(pump_on_, false)) post_pump_codes(85, 87);
  }

  void post_program_end() override {
    post_move_to_start(program_origin, false);
    post_way_down();
    if (threads_itself) post_wire_cut(true);
    post_last_operation();
  }
  void post_guide_comments() override {
    if (defines_offsets && !offsets_first) post_write(separating_line_);
    post_guide_lines();
    post_thickness_line();
    post_write(separating_line_);
  }

  bool pump_on_ = false;
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio AR/AW, G60/G61", "Wire EDM AR/AW, G60/G61",
                        "Electroerosión por hilo AR/AW, G60/G61", "Électroérosion à fil AR/AW, G60/G61");

const tpost_machine machine({.name = "post_wedm_06",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .help_number = 132,
                             .fields = wire_fields,
                             .controls = {wire_controls(R"(  check 120 @line_number
  check 121 @offset_value
  check 122 @verify_internal_radii
  check 123 "E-Pack"
  check 124 @force_g60_g61
  check 125 @h_in_the_begin
)"),
                                          {.description = R"(group @wire_model
  radio 132 "AR" checked
  radio 133 "AW"
)"}},
                             .make = make_run<tpost_wedm_06>});

}  // namespace
}  // namespace kv
