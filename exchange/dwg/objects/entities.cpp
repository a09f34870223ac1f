#include "exchange/dwg/objects/entities.hpp"

#include "exchange/dwg/objects/curves.hpp"
#include "exchange/dwg/objects/pictures.hpp"
#include "exchange/dwg/solids/solid_edges.hpp"

#include <cstdlib>
#include <utility>

namespace kv::dwg {

namespace {

constexpr unsigned closed_flag = 1;   // of polylines
constexpr unsigned frame_point = 16;  // a vertex that steers a fitted curve and doesn't lie on it

std::vector<tfigure> one_figure(tshape shape, const tentity_object& entity) {
  std::vector<tfigure> figures;
  figures.push_back({std::move(shape), entity.layer});
  return figures;
}

template <class Shape>
std::vector<tfigure> figures_of(std::vector<Shape> shapes, const tentity_object& entity) {
  std::vector<tfigure> figures;
  for (Shape& shape : shapes) figures.push_back({std::move(shape), entity.layer});
  return figures;
}

// A polyline that lacks a vertex would take a short cut, so it needs all its members.
bool walk_members(tobjects& objects, tentity_object& owner, const std::function<void(tentity_object&)>& take) {
  tentity_list members;
  if (owner.data.version() >= r2004) members.handles = owner.read_links(owner.data.long_number());
  else members = {.first = owner.link(), .last = owner.link()};
  bool sound = true;
  const bool whole = objects.walk(members, [&](tentity_object& member) {
    take(member);
    sound = sound && !member.failed();
  });
  return whole && sound;
}

// Its corners by their numbers from 1; the edge that leaves a negative one is hidden.
struct tmesh_face {
  std::vector<int> corners;
  thandle layer = 0;
};

tmesh_face read_mesh_face(tentity_object& member) {
  tmesh_face face{.layer = member.layer};
  for (int i = 0; i < 4; ++i)
    if (const int corner = static_cast<std::int16_t>(member.data.short_number())) face.corners.push_back(corner);
  return face;
}

bool add_visible_edges(const tmesh_face& face, const std::vector<tpoint3>& vertices, std::vector<tfigure>& edges) {
  const std::size_t count = face.corners.size(), sides = count == 2 ? 1 : count;
  for (std::size_t i = 0; i < sides; ++i) {
    const int from = face.corners[i], to = std::abs(face.corners[(i + 1) % count]);
    if (from > std::ssize(vertices) || to > std::ssize(vertices)) return false;
    if (from > 0) edges.push_back({tstraight{vertices[from - 1], vertices[to - 1]}, face.layer});
  }
  return true;
}

// As text it comes in blocks, and with its letters turned round.
std::string read_own_shape(tfields& data) {
  data.bit();
  if (data.short_number() != 1) return data.bytes(data.left() / 8);
  std::string text;
  while (const std::uint32_t size = data.long_number()) text += data.bytes(size);
  for (char& letter : text)
    if (static_cast<unsigned char>(letter) > ' ') letter = static_cast<char>(159 - letter);
  return text;
}

}  // namespace

// A class that is not the format's own belongs to an add-on program.
tentity_reader::tentity_reader(tobjects& objects, const tsections& sections, const std::vector<tclass>& classes,
                               std::vector<thandle> layers)
    : objects_(objects), layers_(std::move(layers)), store_(sections.store) {
  for (const tclass& each : classes) {
    if (each.entity_name == "LWPOLYLINE") class_types_[each.type] = object_type::light_polyline;
    else if (!each.name.starts_with("AcDb")) class_types_[each.type] = object_type::proxy;
  }
}

std::vector<tentity> tentity_reader::read(const tentity_list& list) {
  std::vector<tentity> entities;
  objects_.walk(list, [&](tentity_object& entity) {
    if (entity.invisible) return;
    const auto of_class = entity.type >= first_class_type ? class_types_.find(entity.type) : class_types_.end();
    if (of_class != class_types_.end()) entity.type = of_class->second;
    tfigures figures = read_figures(entity);
    if (!figures || entity.failed()) objects_.note_damage();
    else entities.push_back({entity.handle, entity.type, std::move(*figures)});
  });
  return entities;
}

tentity_reader::tfigures tentity_reader::read_figures(tentity_object& entity) {
  tfields& data = entity.data;
  switch (entity.type) {
    case object_type::point:
      return one_figure(data.point(), entity);
    case object_type::line:
      return one_figure(read_line(data), entity);
    case object_type::circle:
      return one_figure(read_circle(data), entity);
    case object_type::arc:
      return one_figure(read_arc(data), entity);
    case object_type::ellipse:
      return one_figure(read_ellipse(data), entity);
    case object_type::light_polyline:
      return one_figure(read_light_polyline(data), entity);
    case object_type::polyline_2d:
      return read_polyline_2d(entity);
    case object_type::polyline_3d:
      return read_polyline_3d(entity);
    case object_type::spline:
      return one_figure(read_spline(data), entity);
    case object_type::insert:
      return one_figure(read_insert(data, entity.link()), entity);
    case object_type::quadrangle:
      return one_figure(read_quadrangle(data), entity);
    case object_type::face:
      return figures_of(read_face(data), entity);
    case object_type::mesh:
      return read_mesh(entity);
    case object_type::region:
    case object_type::solid:
      return read_solid(entity);
    case object_type::proxy:
      return picture_curves(entity.picture.bytes(entity.picture.left() / 8), data.version(), entity.layer, layers_);
    default:
      return std::vector<tfigure>();
  }
}

tentity_reader::tfigures tentity_reader::read_polyline_2d(tentity_object& entity) {
  const unsigned flags = entity.data.short_number();
  entity.data.short_number();
  entity.data.skip_reals(2);
  entity.data.skip_thickness();
  const double elevation = entity.data.real();
  const tsystem own = own_system(entity.data.normal());

  tpolyline polyline{.normal = own.z_axis, .closed = (flags & closed_flag) != 0};
  const bool whole = walk_members(objects_, entity, [&](tentity_object& member) {
    if (member.type != object_type::vertex_2d || (member.data.byte() & frame_point)) return;
    const tpoint3 point = member.data.point();
    const bool has_end_width = member.data.real() >= 0;
    if (has_end_width) member.data.real();
    polyline.vertices.push_back({own({point.x, point.y, elevation}), member.data.real()});
  });
  return whole ? tfigures(one_figure(std::move(polyline), entity)) : std::nullopt;
}

tentity_reader::tfigures tentity_reader::read_polyline_3d(tentity_object& entity) {
  entity.data.byte();
  tpolyline polyline{.closed = (entity.data.byte() & closed_flag) != 0};
  const bool whole = walk_members(objects_, entity, [&](tentity_object& member) {
    if (member.type == object_type::vertex_3d && !(member.data.byte() & frame_point))
      polyline.vertices.push_back({member.data.point()});
  });
  return whole ? tfigures(one_figure(std::move(polyline), entity)) : std::nullopt;
}

tentity_reader::tfigures tentity_reader::read_mesh(tentity_object& entity) {
  entity.data.skip_shorts(2);
  std::vector<tpoint3> vertices;
  std::vector<tmesh_face> faces;
  const bool whole = walk_members(objects_, entity, [&](tentity_object& member) {
    if (member.type == object_type::mesh_face && !member.invisible) faces.push_back(read_mesh_face(member));
    if (member.type != object_type::mesh_vertex) return;
    member.data.byte();
    vertices.push_back(member.data.point());
  });
  if (!whole) return {};
  std::vector<tfigure> edges;
  for (const tmesh_face& face : faces)
    if (!add_visible_edges(face, vertices, edges)) return {};
  return edges;
}

tentity_reader::tfigures tentity_reader::read_solid(tentity_object& entity) {
  const bool empty = !entity.in_store && entity.data.bit();
  if (empty) return std::vector<tfigure>();
  auto edges = solid_edges(entity.in_store ? store_.take(entity.handle) : read_own_shape(entity.data));
  return edges ? tfigures(figures_of(std::move(*edges), entity)) : std::nullopt;
}

}  // namespace kv::dwg
