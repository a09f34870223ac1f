#include "shell/simulator/pictures/tool_shapes.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {

constexpr int segments = 18;  // round the axis
constexpr tspot up{0, 0, 1};

class tprofile_maker {
 public:
  void line(const tpoint& to) {
    const tpoint normal{to.y - at_.y, at_.x - to.x};
    edge(to, normal, normal);
  }
  void edge(const tpoint& to, const tpoint& from_normal, const tpoint& to_normal) {
    if (!same_point(at_, to)) profile_.push_back({at_, to, from_normal, to_normal});
    at_ = to;
  }
  // Straight up, and shut.
  tprofile up_to(double height) {
    line({at_.x, std::max(height, at_.y)});
    line({0, at_.y});
    return profile_;
  }

 private:
  tprofile profile_;
  tpoint at_;
};

// A pitch too fine to be seen gives none.
int ridges_of(const tcutter& tap) {
  constexpr double most = 1000;
  const double count = tap.pitch > 0 ? std::round(tool_length * tap.diameter / 2 / tap.pitch) : 0;
  return count <= most ? static_cast<int>(count) : 0;
}
double core_radius(const tcutter& tap) { return std::max(tap.diameter - tap.pitch / std::tan(pi / 3), 0.0) / 2; }

tprofile tap_profile(const tcutter& tap) {
  tprofile_maker profile;
  profile.line({core_radius(tap), 0});
  for (int ridge = 0; ridge < ridges_of(tap); ++ridge) {
    profile.line({tap.diameter / 2, (ridge + 0.5) * tap.pitch});
    profile.line({core_radius(tap), (ridge + 1) * tap.pitch});
  }
  return profile.up_to(tool_length * tap.diameter);
}

tmesh boring_bar(const tcutter& bar, const tspot& tip) {
  const double shank = bar.bar_size / 3, height = bar.bar_size / 4;
  tprofile_maker profile;
  profile.line({shank, 0});
  tmesh mesh = turned_profile(profile.up_to(tool_length * bar.diameter), tip);
  const tspot edge{bar.diameter / 2, 0, 0}, front{shank, 0, 0}, back = spot_at(point_at({}, shank, pi / 9), 0);
  auto side = [&](const tspot& a, const tspot& b, const tspot& normal) {
    mesh.push_back({{{tip + a, normal}, {tip + edge, normal}, {tip + b, normal}, {tip + b, normal}}});
  };
  side(front, front + height * up, {0, -1, 0});
  side(front + height * up, back + height * up, up);
  side(back, front, -1 * up);
  side(back + height * up, back, {0, 1, 0});
  return mesh;
}

// The facet of a profile's edge between two half planes.
tfacet facet_of(const tprofile_edge& edge, const tsection& a, const tsection& b) {
  auto vertex = [](const tsection& section, const tpoint& point, const tpoint& normal) {
    return tmesh_vertex{section.tip + point.x * section.left + point.y * up, normal.x * section.left + normal.y * up};
  };
  return {vertex(a, edge.from, edge.from_normal), vertex(b, edge.from, edge.from_normal),
          vertex(b, edge.to, edge.to_normal), vertex(a, edge.to, edge.to_normal)};
}

tfacet flat_facet(const tspot& a, const tspot& b, const tspot& c, const tspot& d, const tspot& normal) {
  return {{{a, normal}, {b, normal}, {c, normal}, {d, normal}}};
}

}  // namespace

tprofile cutting_profile(const tcutter& cutter, double up_to, int bands) {
  using enum tcutter::tform;
  const double radius = cutter.diameter / 2, length = tool_length * cutter.diameter;
  tprofile_maker profile;
  if (cutter.form == none) return {};
  if (cutter.form == drill && cutter.point_angle > 0 && cutter.point_angle < pi) {
    profile.line({radius, std::min(radius / std::tan(cutter.point_angle / 2), length)});
  } else if (cutter.form == tap && ridges_of(cutter) > 0) {
    // Its ridges follow each other through the hole.
    profile.line({core_radius(cutter), 0});
    profile.line({radius, cutter.pitch / 2});
  } else {
    const double corner = std::clamp(cutter.corner_radius, 0.0, radius);
    auto normal = [&](int band) { return point_at({}, 1, (1.0 * band / bands - 1) * pi / 2); };
    profile.line({radius - corner, 0});
    for (int band = 1; band <= bands; ++band)
      profile.edge(tpoint{radius - corner, corner} + corner * normal(band), normal(band - 1), normal(band));
  }
  return profile.up_to(std::min(up_to, length));
}

tmesh visible_tool(const tcutter& cutter, const tspot& tip) {
  if (cutter.form == tcutter::tform::boring_bar) return cutter.diameter > 0 ? boring_bar(cutter, tip) : tmesh{};
  if (cutter.form == tcutter::tform::tap && ridges_of(cutter) > 0) return turned_profile(tap_profile(cutter), tip);
  return turned_profile(cutting_profile(cutter, tool_length * cutter.diameter), tip);
}

tmesh turned_profile(const tprofile& profile, const tspot& tip) {
  auto section = [&](int i) { return tsection{tip, spot_at(point_at({}, 1, i % segments * 2 * pi / segments), 0)}; };
  tmesh mesh;
  for (int i = 0; i < segments; ++i) {
    const tsection a = section(i), b = section(i + 1);
    for (const tprofile_edge& edge : profile) mesh.push_back(facet_of(edge, a, b));
  }
  return mesh;
}

tmesh moved_profile(const tprofile& profile, const tspot& from, const tspot& to) {
  const tspot way = to - from;
  const tmesh tool = turned_profile(profile, from);
  tmesh mesh;
  // What looks back stays, what looks ahead goes to the end; the edges between them draw the mantle.
  for (tfacet facet : tool) {
    const tspot outwards = cross(facet[2].place - facet[0].place, facet[3].place - facet[1].place);
    if (dot(outwards, way) <= 0) {
      mesh.push_back(facet);
      continue;
    }
    for (std::size_t i = 0; i < 4; ++i) {
      const tspot &a = facet[i].place, &b = facet[(i + 1) % 4].place;
      mesh.push_back(flat_facet(a, b, b + way, a + way, cross(b - a, way)));
    }
    for (tmesh_vertex& vertex : facet) vertex.place = vertex.place + way;
    mesh.push_back(facet);
  }
  return mesh;
}

tmesh swept_section(const tprofile& profile, const tsection& from, const tsection& to) {
  tmesh mesh;
  for (const tprofile_edge& edge : profile) {
    const tfacet left = facet_of(edge, from, to);
    const tfacet right = facet_of(edge, {from.tip, -1 * from.left}, {to.tip, -1 * to.left});
    mesh.push_back(left);
    mesh.push_back(right);
    mesh.push_back(flat_facet(left[0].place, right[0].place, right[3].place, left[3].place, cross(up, from.left)));
    mesh.push_back(flat_facet(left[1].place, right[1].place, right[2].place, left[2].place, cross(to.left, up)));
  }
  return mesh;
}

tmesh swept_wire(const twire_line& from, const twire_line& to, double radius, int facets_of_end) {
  const tpoint lower_way = (to.lower - from.lower).point(), upper_way = (to.upper - from.upper).point();
  // An end of the wire that stands still takes the direction of the other.
  const double lower_heading = direction_from({}, same_point(lower_way, {}) ? upper_way : lower_way);
  const double upper_heading = direction_from({}, same_point(upper_way, {}) ? lower_way : upper_way);
  std::vector<std::array<tmesh_vertex, 2>> rim;
  for (const twire_line* line : {&to, &from})
    for (int i = 0; i <= facets_of_end; ++i) {
      const double angle = (line == &to ? -pi : pi) / 2 + i * pi / facets_of_end;
      const tspot lower = spot_at(point_at({}, 1, lower_heading + angle), 0);
      const tspot upper = spot_at(point_at({}, 1, upper_heading + angle), 0);
      rim.push_back({{{line->lower + radius * lower, lower}, {line->upper + radius * upper, upper}}});
    }
  tmesh mesh;
  for (std::size_t i = 0; i < rim.size(); ++i) {
    const auto &a = rim[i], &b = rim[(i + 1) % rim.size()];
    mesh.push_back({a[0], b[0], b[1], a[1]});
    mesh.push_back(flat_facet(from.lower, a[0].place, b[0].place, b[0].place, -1 * up));
    mesh.push_back(flat_facet(from.upper, a[1].place, b[1].place, b[1].place, up));
  }
  return mesh;
}

}  // namespace kv
