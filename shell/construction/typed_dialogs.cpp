#include "shell/construction/typed_dialogs.hpp"

#include "common/dialogs/data_form.hpp"
#include "drawing/construction/values.hpp"
#include "shell/settings/input_config.hpp"

namespace kv {
namespace {

using namespace field;

constexpr trange any_radius{0.001, any_length.maximum};
constexpr int end_point_text = 14, increment_text = 15, polar_text = 16;
enum : std::uint8_t { by_end_point, by_increment, by_polar };

// The second pair of a segment and the pair of a vector are kept as they were typed, since they may be an angle and a
// length. Their fields hold them as lengths.
struct tentered : tinput_config {
  tpoint pair;
};

tfields point_fields(tentered& v) { return {{100, x(v.px), y(v.py)}}; }

tfields segment_fields(tentered& v) {
  return {{100, x(v.srx1), y(v.sry1)},
          {102, length(v.pair.x), length(v.pair.y)},
          choice(v.srf, {{104, by_end_point}, {105, by_increment}, {106, by_polar}}),
          {107, text_of({{104, end_point_text}, {105, increment_text}, {106, polar_text}})}};
}

tfields arc_fields(tentered& v) {
  return {{100, x(v.acx), y(v.acy)}, {102, length(v.acr, any_radius)}, {103, angle(v.aci), angle(v.acf)}};
}

tfields circle_fields(tentered& v) { return {{100, x(v.cix), y(v.ciy)}, {102, length(v.cir, any_radius)}}; }
tfields angle_fields(tentered& v) { return {{100, angle(v.ang)}}; }
tfields distance_fields(tentered& v) { return {{100, length(v.dis)}}; }

tfields vector_fields(tentered& v) {
  return {{102, length(v.pair.x), length(v.pair.y)},
          choice(v.vetf, {{104, true}, {105, false}}),
          {106, text_of({{104, increment_text}, {105, polar_text}})}};
}

tfields multiplier_fields(tentered& v) { return {{100, real(v.mul, {-100000, 100000}, 3)}}; }
tfields corner_fields(tentered& v) { return {{100, x(v.rtx1), y(v.rty1)}, {102, x(v.rtx2), y(v.rty2)}}; }

tfields polygon_fields(tentered& v) {
  return {{100, x(v.plx), y(v.ply)},
          {102, length(v.plr, any_radius)},
          {103, whole(v.pln, {3, 100})},
          choice(v.pli, {{104, true}, {105, false}})};
}

// By kind, from trpon on.
const tdata_form<tentered> forms[]{
    {"TPONTO", 101, point_fields},   {"TRETA", 102, segment_fields},    {"TARCO", 103, arc_fields},
    {"TCIRC", 103, circle_fields},   {"TANG", 105, angle_fields},       {"TDIST", 106, distance_fields},
    {"TVETOR", 107, vector_fields},  {"TMULT", 108, multiplier_fields}, {"TRETANG", 109, corner_fields},
    {"TTRIANG", 110, corner_fields}, {"TPOLI", 111, polygon_fields},
};

bool run_form(tmain_window& main, tipo_elem_traj kind, int help_context) {
  const tdata_form<tentered>& form = forms[kind - trpon];
  const tdisplay_units units = main.units();
  tinput_config& kept = main.state<tinput_config>();
  double &first = kind == sgret ? kept.srx2 : kept.vet1, &second = kind == sgret ? kept.sry2 : kept.vet2;

  tentered entered{kept, units.length * tpoint{first, second}};
  tdata_dialog dialog(main.ui(), units, form.fields(entered), help_context ? help_context : form.help_context);
  if (main.ui().run_dialog(form.name(), dialog) != button_ok) return false;
  kept = entered;
  if (kind != sgret && kind != trvet) return true;
  first = entered.pair.x / units.length;
  second = entered.pair.y / units.length;
  return true;
}

tpoint way_of_pair(const tpoint& pair, bool polar, const tdisplay_units& units) {
  return polar ? point_at({}, pair.y * units.length, pair.x * units.angle) : units.length * pair;
}

std::optional<telement> refused(tmain_window& main, int error) {
  main.show_error(error);
  return {};
}

std::optional<telement> typed_segment(tmain_window& main, const tinput_config& v) {
  const tdisplay_units units = main.units();
  const tpoint start{v.srx1, v.sry1};
  const tpoint from = v.srf == by_end_point ? units.origin : start;
  const tpoint end = from + way_of_pair({v.srx2, v.sry2}, v.srf == by_polar, units);
  if (same_point(start, end)) return refused(main, geo_fault::points_coincide);
  return segment_element(segment_between(start, end));
}

std::optional<telement> typed_vector(tmain_window& main, const tinput_config& v) {
  const tpoint end = way_of_pair({v.vet1, v.vet2}, !v.vetf, main.units());
  if (same_point({}, end)) return refused(main, vector_without_length);
  return vector_element({point_distance({}, end), direction_from({}, end)});
}

std::optional<telement> typed_corners(tmain_window& main, const tinput_config& v, tipo_elem_traj kind) {
  const tcorners corners{{v.rtx1, v.rty1}, {v.rtx2, v.rty2}};
  if (!has_area(corners)) return refused(main, geo_fault::impossible_construction);
  return corners_element(kind, corners);
}

}  // namespace

std::optional<telement> typed_element_dialog(tmain_window& main, tipo_elem_traj kind, int help_context) {
  if (kind < trpon || kind > trpol || !run_form(main, kind, help_context)) return {};
  const tinput_config& v = main.state<tinput_config>();
  switch (kind) {
    case trpon:
      return point_element({v.px, v.py});
    case sgret:
      return typed_segment(main, v);
    case accir:
      return arc_element({{v.acx, v.acy}, normalize_angle(v.aci), normalize_angle(v.acf), v.acr});
    case trcir:
      return circle_element({v.cix, v.ciy}, v.cir);
    case trang:
      return angle_element(v.ang);
    case trdis:
      return distance_element(v.dis);
    case trvet:
      return typed_vector(main, v);
    case trmul:
      return multiplier_element(v.mul);
    case trpol:
      return polygon_element({{v.plx, v.ply}, v.plr, v.pln, v.pli});
    default:
      return typed_corners(main, v, kind);
  }
}

}  // namespace kv
