// The records of lathe sequences in job texts.
#include "common/records/lathe.hpp"
#include "devtools/jobs/job_fields.hpp"

namespace kv {
namespace {

const twords operations = {{"roughing", ut_desb}, {"finishing", ut_acab}, {"facing", ut_face},   {"grooving", ut_sang},
                           {"cut_off", ut_corte}, {"thread", ut_rosca},   {"tap", ut_rosca_mac}, {"drill", ut_furac}};
const twords tools = {{"general", tft_geral},
                      {"grooving", tft_sangrar},
                      {"threading", tft_roscar},
                      {"tap", tft_macho},
                      {"drill", tft_broca}};
const twords cycles = {{"thread", cfx_roscar}, {"tap", cfx_rosmac}, {"drill", cfx_furar}, {"bore", cfx_mandrilar}};
const twords approaches = {
    {"straight", tf_pdir}, {"x_first", tf_pxy}, {"y_first", tf_pyx}, {"over_x", tf_pxyc}, {"over_y", tf_pyxc}};
const twords retreats = {
    {"straight", tf_rdir}, {"x_first", tf_rxy}, {"y_first", tf_ryx}, {"over_x", tf_rxyc}, {"over_y", tf_ryxc}};

telement point(tfields& f, tflag_ponto role) {
  constexpr double not_given = 99999.9;
  tpoint_record v{.point = {0, not_given}, .role = role};
  f.number("x", v.point.x);
  f.number("y", v.point.y);
  return v.record();
}

telement way(tfields& f, const twords& ways, ttor_flag straight) {
  tlathe_command v{.code = straight};
  f.choice("way", ways, v.code);
  f.number("value", v.value);
  return v.record();
}

telement command(tfields& f, ttor_flag code) {
  tlathe_command v{.code = code};
  f.number("value", v.value);
  f.number("second", v.second);
  f.number("third", v.third);
  return v.record();
}

telement bar(tfields& f) {
  tlathe_bar v;
  f.number("diameter", v.diameter);
  f.number("length", v.length);
  f.number("position", v.position);
  return v.record();
}

telement casting(tfields& f) {
  tlathe_casting v;
  f.number("layer", v.layer);
  return v.record();
}

telement tool(tfields& f) {
  tlathe_tool v{.operation = ut_desb, .tool_kind = tft_geral};
  f.choice("operation", operations, v.operation);
  f.choice("kind", tools, v.tool_kind);
  f.number("number", v.number);
  f.number("register", v.comp_register);
  f.number("second_register", v.second_register);
  f.number("orientation", v.orientation);
  f.choice("side", sides, v.compensation);
  f.number("speed_limit", v.spindle_limit);
  f.number("cutting_speed", v.cutting_speed);
  f.number("nose_radius", v.nose_radius);
  f.number("width", v.width);
  f.angle("roughing_angle", v.roughing_angle);
  f.angle("angle", v.angle);
  f.angle("side_angle", v.side_angle);
  f.number("feed", v.feed_1);
  f.number("second_feed", v.feed_2);
  f.number("finishing_feed", v.feed_3);
  f.number("roughing_depth", v.roughing_depth);
  f.number("step", v.pass_depth);
  f.number("largest_radius", v.largest_radius);
  f.number("smallest_radius", v.smallest_radius);
  f.number("radial_allowance", v.radial_allowance);
  f.number("face_allowance", v.face_allowance);
  f.flag("finishing", v.finishing);
  f.flag("coolant", v.coolant);
  f.flag("reverse", v.reverse);
  f.flag("tailstock", v.tailstock);
  v.insert = f.text("insert");
  v.insert_by_code = v.tool_kind == tft_geral;
  if (const std::string drawing = f.text("drawing"); !drawing.empty()) v.insert = drawing, v.insert_by_code = false;
  f.flag("centred", v.centred);
  f.flag("mirrored", v.mirrored);
  return v.record();
}

telement cycle(tfields& f) {
  tlathe_cycle v;
  f.choice("kind", cycles, v.cycle);
  f.number("start", v.start);
  f.number("end", v.end);
  f.number("pitch", v.pitch);
  f.number("largest_peck", v.pitch);
  f.number("smallest_peck", v.smallest_infeed);
  f.number("approach", v.approach);
  f.number("overrun", v.overrun);
  f.numbers("diameters", v.external_diameter, v.internal_diameter);
  f.angle("profile_angle", v.profile_angle);
  f.angle("taper_angle", v.taper_angle);
  f.flag("internal", v.internal);
  f.number("starts", v.starts);
  f.flag("add_point", v.add_point);
  f.flag("floating_holder", v.floating_holder);
  return v.record();
}

}  // namespace

const tjob_records lathe_records = {
    {"tool_change", [](tfields& f) { return point(f, po_troca); }},
    {"second_side", [](tfields& f) { return point(f, po_adic); }},
    {"approach", [](tfields& f) { return way(f, approaches, tf_pdir); }},
    {"retreat", [](tfields& f) { return way(f, retreats, tf_rdir); }},
    {"stop", [](tfields& f) { return command(f, tf_para); }},
    {"tailstock_to", [](tfields& f) { return command(f, tf_pocp); }},
    {"tailstock_back", [](tfields& f) { return command(f, tf_recp); }},
    {"bar_stop", [](tfields& f) { return command(f, tf_tope); }},
    {"bar", bar},
    {"casting", casting},
    {"tool", tool},
    {"cycle", cycle},
};

}  // namespace kv
