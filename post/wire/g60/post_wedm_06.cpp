// A wire-EDM machine that reads the paths of both guides side by side, separated by a colon. Its program begins with
// what only the last operation tells, and each operation can begin with the offsets that it uses.
#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/program.hpp"
#include "post/wire/wire_controls.hpp"
#include "post/wire/wire_run.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace kv {
namespace {

constexpr int line_numbers = 120, offset_values = 121, verify_radii = 122, e_pack = 123, force_pairs = 124,
              offsets_first = 125, threads_itself = 133;

constexpr double largest_radius = 5000;
constexpr twire_table table{
    .words = {.number = {.point = tpoint_form::kept}, .code_width = 2, .blocks = {.width = 4}, .modal_motion = false},
    .largest_radius = largest_radius,
    .more_chords = 0,
    .offset_width = 3};
constexpr std::string_view separating_line = "(----------------------------------------------)\r\n";

// By an angle between G51 or G52 and G50, or by the paths of both guides between G61 and G60.
enum tinclinacao { ti_nula, ti_g5x, ti_g61 };

std::string padded(double value) {
  std::string text;
  append_number(text, value, {.point = tpoint_form::padded});
  return text;
}

class tpost_wedm_06 : public twire_run {
 public:
  explicit tpost_wedm_06(tpost_job& of) : twire_run(of, table) {
    number_blocks = option(line_numbers);
    wire_in = true;
  }

 private:
  void process() override {
    std::optional<tpost_error> failed;
    post_part(blocks_, [&] {
      try {
        twire_run::process();
      } catch (const tpost_error& error) {
        failed = error;
      }
    });
    post_write(head_);
    post_write(operations_);
    if (failed) throw *failed;
  }

  // The blocks so far become an operation of the program.
  void post_flush_parts() {
    characters_ += static_cast<std::int64_t>(offset_lines_.size() + blocks_.size());
    if (option(offset_values)) operations_.append("H000=0.000\r\n").append(offset_lines_).append(separating_line);
    operations_ += blocks_;
    offset_lines_.clear();
    blocks_.clear();
  }
  std::int64_t program_size() const override { return static_cast<std::int64_t>(head_.size()) + characters_; }

  void post_program_start() override {
    post_part(head_, [&] { post_head(); });
    post_g_block(90);
    post_block([&] {
      post_write_g(54, 92);
      post_write_number('X', position.x);
      post_write_number('Y', position.y);
      post_write_number('U', 0);
      post_write_number('V', 0);
    });
  }
  void post_head() {
    constexpr int first_offsets = 7;
    auto text_line = [&](std::string_view text) {
      post_comment_line(text);
      post_end_block();
    };
    for (int i = 0; i < first_offsets && option(offsets_first) && !option(offset_values); ++i) {
      post_write("H00" + int_to_str(i) + "=0.");
      post_end_block();
    }
    if (!job.comment.empty()) text_line(job.comment);
    text_line(job.document.text());
    text_line(job.sequence_time);
    post_comment_block();
    if (!option(offset_values)) post_write(separating_line);
  }

  void post_reference(const tpoint& point) override {
    position = upper_position = point;
    wire_in = option(threads_itself);
  }

  void post_before_contour() override {
    if (!upper_start_offset) return;
    if (!stands_at(contour_start.lower)) post_wire_cut(false);
    wire_in = false;
  }

  void post_contour_head() override {
    if (!wire_in && !upper_start_offset) thread_at_contour();
    if (operation_ended_) post_flush_parts();
    post_comment(operation_title);
    check_guide_heights();
    if (inclination_ == ti_g61) {
      post_g_block(61);
      if (upper_start_offset) post_guides_block(contour_start);
    }
    if (!wire_in) thread_at_contour();
  }
  int report_block() const override { return block_number; }

  // The operator sets the guides once for the whole program.
  void check_guide_heights() {
    auto set = [](std::optional<double>& guide, double height) {
      if (guide.value_or(height) != height) refuse(fault::heights_differ);
      guide = height;
    };
    auto [low, high] = std::minmax(heights.height, heights.second_height);
    if (inclination_ == ti_g5x) set(guide_high_, heights.height);
    if (inclination_ != ti_g61) return;
    upper_first_ = heights.height > heights.second_height;
    set(guide_high_, high);
    set(guide_low_, low);
  }

  void post_positioning(const tpoint& point) override {
    if (links_cut) post_set_condition(link_technology);
    post_block([&] {
      post_set_compensation(cp_sem);
      post_set_motion(links_cut ? lento : rapido);
      post_write_xy(point, position);
    });
    upper_position = position;
  }

  void post_thread_block(bool askew) override {
    if (askew) post_comment(message(thread_the_wire));
    if (option(threads_itself) && !askew) post_m_block(20);
    else post_halt();
  }
  void post_cut_block() override {
    if (option(threads_itself)) return post_m_block(21);
    post_comment(message(cut_the_wire));
    post_halt();
  }
  void post_stop(tflag_ponto role) override {
    if (role == po_para) post_comment(message(program_stop));
    post_halt();
    if (role != po_user) last_condition_ = 0;
  }
  // The control forgets the taper there.
  void post_halt() {
    post_m_block(0);
    if (inclination_ == ti_g5x) taper_rewrite_ = true;
  }

  void post_pass_start() override {
    bool pairs = option(force_pairs) || pass.operation == ue_2perfis || pass.taper_edited;
    inclination_ = !pass.has_twins() ? ti_nula : pairs ? ti_g61 : ti_g5x;
    if (inclination_ != ti_nula) {
      if (program_inclination_ != ti_nula && program_inclination_ != inclination_) refuse(fault::mixed_inclinations);
      program_inclination_ = inclination_;
    }
    taper_ = inclination_ == ti_g5x ? pass.taper_angle : 0;
    first_element_ = true;
    last_element_ = false;
    last_offset_ = no_offset;
  }

  void match_compensation() override {
    hand_over_compensation(is_wire_move);
    if (!option(verify_radii)) return;
    check_internal_radius(current);
    check_internal_radius(twin);
  }
  void check_internal_radius(const telement& move) {
    constexpr double shortest = 0.0005;
    if (move.kind() != accir) return;
    tarc arc = move.arc();
    if (element_comp_value(move) <= std::fabs(arc.radius) - shortest) return;
    if (element_compensation(move) != (arc.radius > 0 ? cp_esq : cp_dir)) return;
    tpoint start = element_start_point(move);
    job.operation += " X" + padded(start.x) + ",Y" + padded(start.y);
    refuse(fault::arc_too_small);
  }

  bool has_large_arc() const override {
    return twire_run::has_large_arc() || (twin.kind() == accir && std::fabs(twin.arc().radius) >= largest_radius);
  }
  bool is_last_element() const {
    if (next.kind() == trpon) return tpoint_record::from(next).role == po_adic;
    return pass.operation != ue_pock && (next.kind() == trnulo || next.kind() == trfio);
  }
  bool is_exit(const telement& move) const override { return is_last_element() && wire_in && is_rapid(move); }

  void post_line(const telement& record) override {
    last_element_ = is_last_element();
    if (last_element_) check_corner(previous_, record);
    else if (first_element_) check_corner(record, next);
    if (!last_element_) post_set_condition(move_technology(record));
    post_move(record);
    first_element_ = false;
  }
  void post_arc(const telement& record) override {
    post_set_condition(move_technology(record));
    post_move(record);
  }
  // Straight on, or straight back, by less than 45 degrees: a chamfer of just so many is a corner in every direction.
  void check_corner(const telement& before, const telement& behind) {
    constexpr double rounding = 1e-9;
    double turn = element_end_angle(before, true) - element_end_angle(behind, false);
    smooth_junction_ = std::fabs(std::sin(turn)) < std::sin(pi / 4) - rounding;
  }

  void post_move(const telement& record) {
    post_offset_value(record);
    post_compensation_block(record);
    bool pairs = inclination_ == ti_g61;
    post_block([&] {
      post_set_taper_words();
      if (pairs && upper_first_) {
        post_path(twin, upper_position);
        post_write(": ");
      }
      post_path(record, position);
      if (pairs && !upper_first_) {
        post_write(": ");
        post_path(twin, upper_position);
      }
      if (int milliseconds = element_dwell(record)) {
        post_write("; ");
        post_write_g(4);
        post_write_number('X', milliseconds / 1000.0);
      }
    });
    previous_ = record;
  }
  void post_dwell(int /*milliseconds*/) override {}  // it stands in the block of the move

  // Of one guide, from where it is.
  void post_path(const telement& move, tpoint& guide) {
    if (!is_wire_move(move)) return;
    tarc arc = move.arc();
    bool is_arc = move.kind() == accir;
    tpoint way = arc.centre - guide;
    if (is_arc) post_set_motion(arc.radius < 0 ? horario : anti_horario);
    else post_set_motion(is_rapid(move) ? rapido : lento);
    post_write_xy(element_end_point(move), guide);
    if (!is_arc) return;
    post_write_number('I', way.x);
    post_write_number('J', way.y);
  }
  void post_write_xy(const tpoint& point, tpoint& guide) {
    guide = {round_to(point.x, 3), round_to(point.y, 3)};
    post_write_number('X', guide.x);
    post_write_number('Y', guide.y);
  }
  // Both guides on straight ways, the one first that stands first in all blocks.
  void post_guides_block(const tguides& to) {
    auto upper = [&] {
      post_set_motion(lento);
      post_write_xy(to.upper, upper_position);
    };
    post_block([&] {
      if (upper_first_) {
        upper();
        post_write(": ");
      }
      post_set_motion(lento);
      post_write_xy(to.lower, position);
      if (upper_first_) return;
      post_write(": ");
      upper();
    });
  }
  void post_upper_move(const tpoint& to) override {
    constexpr double smallest = 0.001;
    tpoint way = to - upper_position;
    if (inclination_ != ti_g61 || std::max(std::fabs(way.x), std::fabs(way.y)) <= smallest) return;
    if (current.kind() == accir) post_set_condition(move_technology(current));
    post_guides_block({position, to});
  }

  void post_set_taper_words() {
    if (inclination_ != ti_g5x && !taper_rewrite_) return;
    double angle = last_element_ ? 0 : taper_;
    if (angle == last_taper_ && !taper_rewrite_) return;
    int side = sign_tol(angle);
    post_write_g(side == 0 ? 50 : side > 0 ? 51 : 52);
    if (first_element_ && !smooth_junction_) angle = 0;
    if (!last_element_ || !smooth_junction_) post_write_number('A', std::fabs(rad_to_deg(angle)));
    last_taper_ = angle;
    taper_rewrite_ = false;
  }

  void post_set_condition(int technology) {
    if ((!option(e_pack) && pass.count < 2) || technology == last_condition_) return;
    if (!std::exchange(pump_on_, true)) post_pump_codes(84, 86);
    post_block([&] { post_write_int('E', technology, 4); });
    last_condition_ = technology;
  }
  void post_pump_codes(int first, int second) {
    post_block([&] {
      post_write_code('T', first);
      post_write_code('T', second);
    });
  }

  void post_offset_value(const telement& record) {
    int number = element_comp_register(record);
    double value = element_comp_value(record);
    if (!option(offset_values) || number < 1 || number > toffset_registers::highest) return;
    if (!offsets.differs(number, value)) return;
    offsets.set(number, value);
    auto write_line = [&] {
      post_write("H");
      std::string text;
      append_integer(text, number, table.offset_width);
      post_write(text.append("=").append(padded(value)).append(" "));
    };
    if (!option(offsets_first)) return post_block(write_line);
    post_part(offset_lines_, [&] {
      write_line();
      post_end_block();
    });
  }

  void post_compensation_block(const telement& record) {
    tipo_compen side = element_compensation(record);
    int offset = element_comp_register(record);
    if ((first_element_ || last_element_) && !smooth_junction_) offset = 0;
    if (side == comp_side && offset == last_offset_) return;
    post_block([&] {
      comp_side = cp_indef;
      post_set_compensation(side);
      if (offset != 0 || !last_element_ || !smooth_junction_) post_set_offset(offset, element_comp_value(record));
    });
  }
  void post_set_offset(int number, double value) {
    if (number == last_offset_ || (number != 0 && comp_side == cp_sem)) return;
    if (number > toffset_registers::highest) refuse_offset(fault::offset_too_high, number);
    if (number != 0) use_offset(number, value);
    post_write_int('H', number, table.offset_width);
    last_offset_ = number;
  }

  void post_operation_end() override {
    if (inclination_ == ti_g61) {
      if (!stands_at(upper_position)) {
        post_wire_cut(false);
        post_guides_block({position, position});
      }
      post_g_block(60);
    }
    if (std::exchange(pump_on_, false)) post_pump_codes(85, 87);
    last_offset_ = no_offset;
    last_condition_ = 0;
    operation_ended_ = true;
    offsets.forget_values();
  }

  void post_program_end() override {
    post_move_to_start(program_origin, false);
    if (option(threads_itself)) post_wire_cut(true);
    post_m_block(2);
    post_flush_parts();
    if (program_inclination_ != ti_nula) post_part(head_, [&] { post_guide_comments(); });
  }
  void post_guide_comments() {
    double high = guide_high_.value_or(0), low = guide_low_.value_or(0);
    double thickness = program_inclination_ == ti_g61 ? high - low : 5;
    std::string base = padded(support + (program_inclination_ == ti_g61 ? low : high)) + "mm";
    if (option(offset_values) && !option(offsets_first)) post_write(separating_line);
    for (const std::string& line :
         {"Guia Inferior = Guia Inferior + " + base, "Guia Superior = Guia Superior - " + base,
          std::string("Altura da Peça = "_t) + padded(thickness) + "mm"}) {
      post_write(std::string("( ").append(line).append(" )"));
      post_end_block();
    }
    post_write(separating_line);
  }

  void report_offsets() override {
    if (!option(offset_values)) report.report_offset_values(offsets);
    report.report_offset_users(offsets);
  }

  static constexpr int no_offset = 255;

  std::string head_, operations_;      // of the program
  std::string offset_lines_, blocks_;  // of the operation
  std::int64_t characters_ = 0;        // of finished operations
  bool operation_ended_ = false;
  tinclinacao inclination_ = ti_nula, program_inclination_ = ti_nula;
  std::optional<double> guide_high_, guide_low_;
  bool upper_first_ = false;  // the programmed contour is the upper one
  telement previous_;         // move, also of another pass
  bool first_element_ = false, last_element_ = false, smooth_junction_ = false;
  double taper_ = 0, last_taper_ = 0;
  bool taper_rewrite_ = false;
  int last_offset_ = no_offset, last_condition_ = 0;
  bool pump_on_ = false;
};

KELVORANE_MACHINE_NAMES("Eletroerosão a fio AR/AW, G60/G61", "Wire EDM AR/AW, G60/G61",
                        "Electroerosión por hilo AR/AW, G60/G61", "Électroérosion à fil AR/AW, G60/G61");

const tpost_machine machine({.name = "post_wedm_06",
                             .names = own_machine_names,
                             .process = maq_erosao,
                             .help_number = 132,
                             .fields = wire_fields,
                             .controls = {wire_controls(R"(  check 120 @line_number
  check 121 @offset_value
  check 122 "Verificar Raios Internos|Verify Internal Radii|Verificar Radios Internos|Vérifier les Rayons Internes"
  check 123 "E-Pack"
  check 124 "Forçar G60/G61|Force G60/G61|Forzar G60/G61|Forcer G60/G61"
  check 125 "H no Início|H in the Begin|H en el Inicio|H au Début"
)"),
                                          {.description = R"(group "Modelo|Model|Modelo|Modèle"
  radio 132 "AR" checked
  radio 133 "AW"
)"}},
                             .make = make_run<tpost_wedm_06>});

}  // namespace
}  // namespace kv
