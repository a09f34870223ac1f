#include "drawing/display/kept_elements.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <limits>

namespace kv {

namespace {
constexpr std::size_t elements_a_part = 256;
constexpr float point_size = 3;     // pixels
constexpr double arrow_size = 4;    // screen millimetres
constexpr double largest_mark = 8;  // screen millimetres

tvec3 vertex_place(const tplace& place) { return vec3_from_point(place.point, static_cast<float>(place.z)); }

void extend(tvec3& low, tvec3& high, const tvec3& place, float reach = 0) {
  low = {std::min(low.x, place.x - reach), std::min(low.y, place.y - reach), std::min(low.z, place.z)};
  high = {std::max(high.x, place.x + reach), std::max(high.y, place.y + reach), std::max(high.z, place.z)};
}

// Strokes of the elements in their order.
template <class Use>
void for_each_stroke(std::span<const telement> elements, double z, bool view_3d, Use use) {
  std::vector<tstroke> strokes;
  for (const telement& element : elements) {
    element_strokes(element, z, view_3d, strokes);
    for (const tstroke& stroke : strokes) use(element, stroke);
  }
}

bool is_seen(const tvec3& low, const tvec3& high, double reach, const topengl_view& view) {
  constexpr float far = std::numeric_limits<float>::max();
  tvec3 seen_low{far, far, far}, seen_high{-far, -far, -far};
  for (int corner = 0; corner < 8; ++corner)
    extend(seen_low, seen_high,
           mat3_mul_vec(view.matrix,
                        {corner & 1 ? low.x : high.x, corner & 2 ? low.y : high.y, corner & 4 ? low.z : high.z}));
  const auto margin = static_cast<float>(reach);
  return seen_low.x - margin <= view.xmax && seen_high.x + margin >= view.xmin && seen_low.y - margin <= view.ymax &&
         seen_high.y + margin >= view.ymin;
}
}  // namespace

tvec3 topengl_view::beside(const tvec3& place, float right, float up) const {
  const auto& x = matrix[0];
  const auto& y = matrix[1];
  const float across = right * pixel, above = up * pixel;
  return {place.x + across * x[0] + above * y[0], place.y + across * x[1] + above * y[1],
          place.z + across * x[2] + above * y[2]};
}

void tkept_elements::measure(tpart& part, std::span<const telement> elements, double z, bool view_3d) {
  constexpr float far = std::numeric_limits<float>::max();
  part = {.low = {far, far, far}, .high = {-far, -far, -far}, .measured = true};
  for_each_stroke(elements, z, view_3d, [&](const telement&, const tstroke& stroke) {
    const bool turn = stroke.kind == tstroke::tkind::turn, ring = stroke.kind == tstroke::tkind::ring;
    extend(part.low, part.high, vertex_place(stroke.start), turn ? static_cast<float>(stroke.radius) : 0);
    if (stroke.kind == tstroke::tkind::line) extend(part.low, part.high, vertex_place(stroke.end));
    if (turn) extend(part.low, part.high, vertex_place({stroke.start.point, stroke.end.z}));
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
    if (strip || part.runs.empty() || part.runs.back().look != look)
      part.runs.push_back({look, strip, part.vertices.size(), part.vertices.size()});
    return part.runs.back();
  };
  const telement* current = nullptr;
  telement_look look;
  for_each_stroke(elements, z, detail.view_3d, [&](const telement& element, const tstroke& stroke) {
    if (current != &element) look = look_of(element);
    current = &element;
    if (stroke.kind > tstroke::tkind::turn) return part.marks.push_back({stroke, look.line, look.colour});

    trun& here = run(look.line);
    auto add = [&](const tplace& place) { part.vertices.push_back({vertex_place(place), look.colour}); };
    if (stroke.kind == tstroke::tkind::line) {
      add(stroke.start);
      add(stroke.end);
    } else {
      const int chords = chord_count(stroke, detail.pixels_per_unit);
      add(point_of_turn(stroke, 0));
      for (int i = 1; i <= chords; ++i) {
        add(point_of_turn(stroke, static_cast<double>(i) / chords));
        if (!here.strip && i < chords) part.vertices.push_back(part.vertices.back());
      }
    }
    here.end = part.vertices.size();
  });
}

void tkept_elements::draw_mark(const tmark& mark, const topengl_view& view, topengl_lines& lines) {
  const tplace& at = mark.stroke.start;
  const tvec3 place = vertex_place(at);
  auto join = [&](std::initializer_list<tvec3> corners) {
    std::array<tvertex, 8> pairs;
    std::size_t count = 0;
    for (auto corner = corners.begin(); corner + 1 != corners.end(); ++corner)
      for (const tvec3& end : {corner[0], corner[1]}) pairs[count++] = {end, mark.colour};
    lines.add({.invert = mark.look.invert}, std::span(pairs).first(count));
  };

  if (mark.stroke.kind == tstroke::tkind::point) {
    const tvec3 right = view.beside(place, point_size, 0), left = view.beside(place, -point_size, 0);
    const tvec3 top = view.beside(place, 0, point_size), bottom = view.beside(place, 0, -point_size);
    return join({right, top, left, bottom, right});
  }
  if (mark.stroke.kind == tstroke::tkind::arrow) {
    auto barb = [&](double side) {
      return vertex_place({point_at(at.point, arrow_size / view.zoom, mark.stroke.angle + side * 3 * pi / 4), at.z});
    };
    return join({barb(1), place, barb(-1)});
  }
  tstroke ring = mark.stroke;
  ring.radius /= view.zoom;
  ring.end.z = at.z;
  const int chords = std::max(8, chord_count(ring, 1 / view.pixel));
  std::vector<tvertex> corners;
  for (int i = 0; i <= chords; ++i)
    corners.push_back({vertex_place(point_of_turn(ring, static_cast<double>(i) / chords)), mark.colour});
  lines.add_strip(mark.look, corners);
}

void tkept_elements::draw(std::span<const telement> elements, double z, const tlook_of& look_of, const tdetail& detail,
                          const topengl_view& view, topengl_lines& lines) {
  parts_.resize((elements.size() + elements_a_part - 1) / elements_a_part);
  for (std::size_t i = 0; i < parts_.size(); ++i) {
    tpart& part = parts_[i];
    const auto its =
        elements.subspan(i * elements_a_part, std::min(elements_a_part, elements.size() - i * elements_a_part));
    if (!part.measured) measure(part, its, z, detail.view_3d);
    if (!is_seen(part.low, part.high, part.mark_reach / view.zoom, view)) continue;
    if (part.made_for == 0 || (part.has_turns && part.made_for != detail.pixels_per_unit))
      make(part, its, z, look_of, detail);
    for (const trun& run : part.runs) {
      const auto vertices = std::span(part.vertices).subspan(run.first, run.end - run.first);
      run.strip ? lines.add_strip(run.look, vertices) : lines.add(run.look, vertices);
    }
    for (const tmark& mark : part.marks) draw_mark(mark, view, lines);
  }
}

}  // namespace kv
