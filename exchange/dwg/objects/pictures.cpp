#include "exchange/dwg/objects/pictures.hpp"

#include "common/geometry/scalar.hpp"
#include "exchange/dwg/objects/curves.hpp"
#include "platform/base/byte_reader.hpp"

#include <algorithm>
#include <utility>

namespace kv::dwg {

namespace {

// Texts, meshes, colours and clipping have others.
enum torder : std::uint32_t {
  circle = 2,
  circle_through_points = 3,
  arc = 4,
  arc_through_points = 5,
  polyline = 6,
  polygon = 7,
  choose_layer = 16,
  push_matrix = 29,
  push_other_matrix = 30,
  pop_matrix = 31,
  polyline_with_normal = 32,
  light_polyline = 33,
  ellipse = 44
};

tpoint3 read_point(tbyte_reader& data) { return {data.read<double>(), data.read<double>(), data.read<double>()}; }

tconic read_circle(tbyte_reader& data) {
  const tpoint3 centre = read_point(data);
  const double radius = data.read<double>();
  return circular_arc(centre, radius, read_point(data), 0, 2 * pi);
}

tconic read_arc(tbyte_reader& data) {
  const tpoint3 centre = read_point(data);
  const double radius = data.read<double>();
  const tpoint3 normal = read_point(data), to_start = read_point(data);
  const double sweep = data.read<double>();
  return elliptic_arc(centre, radius * unit(to_start), normal, 1, std::min(sweep, 0.0), std::max(sweep, 0.0));
}

tconic read_ellipse(tbyte_reader& data) {
  const tpoint3 centre = read_point(data);
  const tsystem own = own_system(read_point(data));
  const double major = data.read<double>(), minor = data.read<double>();
  const double start = data.read<double>(), end = data.read<double>(), turn = data.read<double>();
  const tpoint3 along = own.way({std::cos(turn), std::sin(turn), 0});
  return {centre, major * along, minor * cross(own.z_axis, along), start, end};
}

tpolyline read_polyline(tbyte_reader& data, bool closed) {
  tpolyline read{.closed = closed};
  const auto count = data.read<std::uint32_t>();
  read.vertices.resize(data.holds(count, 3 * sizeof(double)) ? count : 0);
  for (tvertex& vertex : read.vertices) vertex.point = read_point(data);
  return read;
}

// Row by row; the shift is the fourth column.
tsystem read_matrix(tbyte_reader& data) {
  tsystem matrix;
  for (const auto row : {&tpoint3::x, &tpoint3::y, &tpoint3::z})
    for (tpoint3* column : {&matrix.x_axis, &matrix.y_axis, &matrix.z_axis, &matrix.origin})
      column->*row = data.read<double>();
  return matrix;
}

class tpicture {
 public:
  tpicture(tversion version, thandle layer, std::span<const thandle> layer_table)
      : version_(version), entity_layer_(layer), layer_(layer), layer_table_(layer_table) {}

  std::optional<std::vector<tfigure>> read(tbyte_reader orders) {
    constexpr std::uint64_t head_size = 8;  // of the picture, and of each order
    orders.skip(head_size);
    while (orders.left() >= head_size) {
      const std::uint64_t size = orders.read<std::uint32_t>();
      const auto order = orders.read<std::uint32_t>();
      tbyte_reader data(orders.take(size - head_size));
      follow(order, data);
      if (orders.failed() || data.failed()) return {};
    }
    return std::move(curves_);
  }

 private:
  void follow(std::uint32_t order, tbyte_reader& data) {
    switch (order) {
      case circle:
        return add(read_circle(data));
      case arc:
        return add(read_arc(data));
      case circle_through_points:
      case arc_through_points:
        return add_through_points(data, order == circle_through_points);
      case ellipse:
        return add(read_ellipse(data));
      case polyline:
      case polyline_with_normal:
      case polygon:
        return add_pieces(read_polyline(data, order == polygon));
      case light_polyline:
        return add_light_polyline(data);
      case choose_layer:
        return take_layer(data.read<std::uint32_t>());
      case push_matrix:
      case push_other_matrix:
        return matrices_.push_back(matrices_.back() * read_matrix(data));
      case pop_matrix:
        if (matrices_.size() > 1) matrices_.pop_back();
    }
  }

  void take_layer(std::size_t number) { layer_ = number < layer_table_.size() ? layer_table_[number] : entity_layer_; }

  void add(tshape curve) {
    move_curve(curve, matrices_.back());
    curves_.push_back({std::move(curve), layer_});
  }

  void add_pieces(const tpolyline& line) {
    for (std::size_t i = 0; i < line.piece_count(); ++i) add(piece_of(line, i));
  }

  void add_through_points(tbyte_reader& data, bool whole_circle) {
    const tpoint3 start = read_point(data), between = read_point(data), end = read_point(data);
    std::optional<tconic> round = arc_through(start, between, end);
    if (round && whole_circle) round->end = round->start + 2 * pi;
    if (round) add(*round);
    else if (!whole_circle) add(tstraight{start, end});
  }

  void add_light_polyline(tbyte_reader& data) {
    tfields fields(tbits(data.take(data.read<std::uint32_t>())), version_);
    add_pieces(read_light_polyline(fields));
    if (fields.failed()) data.fail();
  }

  tversion version_;
  thandle entity_layer_, layer_;
  std::span<const thandle> layer_table_;
  std::vector<tsystem> matrices_{tsystem{}};
  std::vector<tfigure> curves_;
};

}  // namespace

std::optional<std::vector<tfigure>> picture_curves(std::string_view picture, tversion version, thandle layer,
                                                   std::span<const thandle> layer_table) {
  return tpicture(version, layer, layer_table).read(tbyte_reader(picture));
}

}  // namespace kv::dwg
