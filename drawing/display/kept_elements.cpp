#include "drawing/display/kept_elements.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <array>
#include <cmath>

namespace kv {

namespace {
constexpr std::size_t elements_a_part = 256;
constexpr double largest_mark = 8;  // screen millimetres

// Strokes of the elements in their order.
template <class Use>
void for_each_stroke(std::span<const telement> elements, double z, bool view_3d, Use use) {
  std::vector<tstroke> strokes;
  for (const telement& element : elements) {
    element_strokes(element, z, view_3d, strokes);
    for (const tstroke& stroke : strokes) use(element, stroke);
  }
}

// Its whole way round is many times as long as the screen, which shows a few of its chords.
bool is_large(const tstroke& turn, double pixels_per_unit) {
  constexpr double radius = 16384, many_chords = 400;
  return turn.radius * pixels_per_unit > radius && chord_count(turn, pixels_per_unit) > many_chords;
}
}  // namespace

void tkept_elements::measure(tpart& part, std::span<const telement> elements, double z, bool view_3d) {
  part = {.measured = true};
  for_each_stroke(elements, z, view_3d, [&](const telement&, const tstroke& stroke) {
    const bool turn = stroke.kind == tstroke::tkind::turn, ring = stroke.kind == tstroke::tkind::ring;
    extend(part.box, stroke.start, turn ? stroke.radius : 0);
    if (stroke.kind == tstroke::tkind::line) extend(part.box, stroke.end);
    if (turn) extend(part.box, {stroke.start.point, stroke.end.z});
    part.has_turns |= turn;
    part.mark_reach = std::max(part.mark_reach, ring ? stroke.radius : largest_mark);
  });
}

void tkept_elements::make(tpart& part, std::span<const telement> elements, double z, const tlook_of& look_of,
                          const tdetail& detail) {
  part.vertices.clear();
  part.runs.clear();
  part.marks.clear();
  part.made_for = detail.pixels_per_unit;

  // Solid lines stand in pairs, so that many elements go to OpenGL at once; a pattern has to go on over the corners.
  auto run = [&](const topengl_look& look) -> trun& {
    const bool strip = look.pattern > tline_pattern::solid;
    if (strip || part.runs.empty() || part.runs.back().look != look || part.runs.back().large_turn)
      part.runs.push_back({look, strip, part.vertices.size(), part.vertices.size()});
    return part.runs.back();
  };
  const telement* current = nullptr;
  telement_look look;
  for_each_stroke(elements, z, detail.view_3d, [&](const telement& element, const tstroke& stroke) {
    if (current != &element) look = look_of(element);
    current = &element;
    if (stroke.kind > tstroke::tkind::turn) return part.marks.push_back({stroke, look.line, look.colour});

    if (stroke.kind == tstroke::tkind::turn && is_large(stroke, detail.pixels_per_unit))
      return part.runs.push_back({.look = look.line, .large_turn = stroke, .colour = look.colour});

    trun& here = run(look.line);
    auto add = [&](const tplace& place) { part.vertices.push_back({place, look.colour}); };
    if (stroke.kind == tstroke::tkind::line) {
      add(stroke.start);
      add(stroke.end);
    } else {
      const auto chords = static_cast<int>(chord_count(stroke, detail.pixels_per_unit));
      add(point_of_turn(stroke, 0));
      for (int i = 1; i <= chords; ++i) {
        add(point_of_turn(stroke, static_cast<double>(i) / chords));
        if (!here.strip && i < chords) part.vertices.push_back(part.vertices.back());
      }
    }
    here.end = part.vertices.size();
  });
}

void tkept_elements::draw_mark(const tmark& mark, topengl_lines& lines) {
  const tplace& at = mark.stroke.start;
  const double zoom = lines.view().zoom;
  if (mark.stroke.kind == tstroke::tkind::point) {
    static constexpr std::array<tmark_line, 4> diamond = {{{3, 0, 0, -3}, {0, -3, -3, 0}, {-3, 0, 0, 3}, {0, 3, 3, 0}}};
    return lines.add_mark({.invert = mark.look.invert}, at, diamond, mark.colour);
  }
  if (mark.stroke.kind == tstroke::tkind::arrow)
    return lines.add_strip({.width = mark.look.width, .invert = mark.look.invert},
                           arrow_head(at, mark.stroke.angle, arrow_size / zoom), mark.colour);

  const tstroke ring = turn_of_ring(mark.stroke, zoom);
  const auto chords = static_cast<int>(std::clamp(chord_count(ring, lines.view().pixels_per_unit_x), 8.0, 10000.0));
  std::vector<tplace> corners;
  for (int i = 0; i <= chords; ++i) corners.push_back(point_of_turn(ring, static_cast<double>(i) / chords));
  lines.add_strip(mark.look, corners, mark.colour);
}

void tkept_elements::draw_large_turn(const trun& run, double pixels_per_unit, topengl_lines& lines) {
  const tstroke& turn = *run.large_turn;
  const double step = turn.sweep / chord_count(turn, pixels_per_unit);
  const double chord = 2 * turn.radius * std::abs(std::sin(step / 2)) * lines.view().pixels_per_unit_x;
  for (const tseen_stretch& seen : seen_stretches(turn, pixels_per_unit, lines.view()))
    lines.add_strip(run.look, seen.corners, run.colour, seen.chords_before * chord);
}

void tkept_elements::draw(std::span<const telement> elements, double z, const tlook_of& look_of, const tdetail& detail,
                          topengl_lines& lines) {
  parts_.resize((elements.size() + elements_a_part - 1) / elements_a_part);
  for (std::size_t i = 0; i < parts_.size(); ++i) {
    tpart& part = parts_[i];
    const auto its =
        elements.subspan(i * elements_a_part, std::min(elements_a_part, elements.size() - i * elements_a_part));
    if (!part.measured) measure(part, its, z, detail.view_3d);
    if (!may_be_seen(part.box, part.mark_reach / lines.view().zoom, lines.view())) continue;
    if (part.made_for == 0 || (part.has_turns && part.made_for != detail.pixels_per_unit))
      make(part, its, z, look_of, detail);
    for (const trun& run : part.runs) {
      if (run.large_turn) {
        draw_large_turn(run, part.made_for, lines);
        continue;
      }
      const auto vertices = std::span(part.vertices).subspan(run.first, run.end - run.first);
      run.strip ? lines.add_strip(run.look, vertices) : lines.add(run.look, vertices);
    }
    for (const tmark& mark : part.marks) draw_mark(mark, lines);
  }
}

}  // namespace kv
