#include "exchange/dwg/solids/solid_edges.hpp"

#include "common/geometry/foundations.hpp"
#include "exchange/dwg/file/allowance.hpp"
#include "exchange/dwg/shapes/splines.hpp"
#include "exchange/dwg/solids/solid_records.hpp"

#include <algorithm>
#include <utility>

namespace kv::dwg {

namespace {

// The place in a list that a number of the file names.
std::optional<std::size_t> index_below(double number, std::size_t count) {
  return number >= 0 && number < static_cast<double>(count) ? std::optional(static_cast<std::size_t>(number))
                                                            : std::nullopt;
}

// Both end knots count once more than told.
std::optional<tnurbs> read_spline(titems& items, bool rational) {
  const auto degree = index_below(items.number(), tspline_curve::highest_degree + 1);
  items.next();
  const auto count = index_below(items.number(), items.left());
  if (!degree || !count) return {};
  tnurbs spline{.degree = static_cast<int>(*degree)};
  for (std::size_t i = 0; i < *count; ++i) {
    const double knot = items.number();
    const auto times = index_below(items.number(), *degree + 2);
    if (!times) return {};
    spline.knots.insert(spline.knots.end(), *times + (i == 0 || i + 1 == *count), knot);
  }
  while (spline.points.size() + *degree + 1 < spline.knots.size() && !items.failed()) {
    spline.points.push_back(items.point());
    if (rational) spline.weights.push_back(items.number());
  }
  return items.failed() ? std::nullopt : std::optional(std::move(spline));
}

// From its first vertex to its second, whatever its sense.
struct tedge {
  tpoint3 from, to;
  bool reversed = false;  // against its curve
};

class tedge_reader {
 public:
  tedge_reader(const tsolid_records& records, std::size_t size) : records_(records), allowance_(4 * size) {}

  std::optional<std::vector<tshape>> read() {
    for (const tsolid_record& record : records_.list) list_definitions(record.items);
    for (const tsolid_record& record : records_.list)
      if (record.is("edge") && !read_edge(titems(record.items))) return {};
    const auto transform = std::ranges::find(records_.list, "transform", &tsolid_record::name);
    if (transform != records_.list.end() && !move_edges(transform->items)) return {};
    return std::move(edges_);
  }

 private:
  // What stands in braces is numbered, so that later braces can refer to it.
  void list_definitions(std::span<const titem> items) {
    for (std::size_t i = 0; i + 1 < items.size(); ++i)
      if (items[i].kind == titem::open && items[i + 1].text != "ref") definitions_.push_back(items.subspan(i + 1));
  }

  const tsolid_record* record_at(double pointer) const {
    const auto index = index_below(pointer, records_.list.size());
    return index ? &records_.list[*index] : nullptr;
  }

  std::optional<tpoint3> vertex_at(double pointer) {
    const tsolid_record* vertex = record_at(pointer);
    if (!vertex || !vertex->is("vertex") || !allowance_.spend(vertex->items.size())) return {};
    for (const titem& item : vertex->items) {
      const tsolid_record* record = item.kind == titem::pointer ? record_at(item.value) : nullptr;
      if (!record || record->name != "point") continue;
      titems numbers(record->items);
      const tpoint3 point = numbers.point();
      if (!numbers.failed()) return point;
    }
    return {};
  }

  bool read_edge(titems items) {
    auto read_vertex = [&] {
      const double pointer = items.next_of(titem::pointer);
      if (records_.version >= 700) items.number();
      return vertex_at(pointer);
    };
    const auto from = read_vertex(), to = read_vertex();
    items.next();
    const double pointer = items.next_of(titem::pointer);
    const bool reversed = items.reversed();
    if (items.failed()) return false;
    if (pointer < 0) return true;  // such as the tip of a cone

    const tsolid_record* curve = record_at(pointer);
    if (!curve || !from || !to) return false;
    if (curve->name == "ellipse-curve") return add_arc({*from, *to, reversed}, titems(curve->items));
    if (curve->name == "intcurve-curve") return add_stretch({*from, *to, reversed}, titems(curve->items));
    if (curve->name == "straight-curve") edges_.emplace_back(tstraight{*from, *to});
    return true;
  }

  bool add_arc(tedge edge, titems items) {
    const tpoint3 centre = items.point(), normal = items.point(), major = items.point();
    tconic arc = elliptic_arc(centre, major, normal, items.number(), 0, 0);
    if (edge.reversed) std::swap(edge.from, edge.to);
    arc.start = parameter_on(arc, edge.from);
    arc.end = length(edge.to - edge.from) < 1e-9 ? arc.start + 2 * pi : parameter_on(arc, edge.to);
    edges_.emplace_back(arc);
    return !items.failed();
  }

  bool add_stretch(tedge edge, titems items) {
    if (items.reversed() != edge.reversed) std::swap(edge.from, edge.to);
    items.next_of(titem::open);
    if (items.next().text == "ref") {
      const auto index = index_below(items.number(), definitions_.size());
      if (!index) return false;
      items = titems(definitions_[*index]);
    }
    if (!allowance_.spend(items.left())) return false;

    // Its own curve comes first; those behind it lie in the surfaces that meet there.
    titem item;
    do item = items.next();
    while (item.text != "nubs" && item.text != "nurbs" && !has_no_spline(item) && !items.failed());
    if (has_no_spline(item)) return true;
    auto spline = read_spline(items, item.text == "nurbs");
    if (!spline) return false;
    for (tnurbs& stretch : stretches_between(std::move(*spline), edge.from, edge.to))
      edges_.emplace_back(std::move(stretch));
    return true;
  }

  static bool has_no_spline(const titem& item) {
    return item.kind == titem::open || item.kind == titem::close || item.text == "nullbs";
  }

  bool move_edges(std::vector<titem> numbers) {
    if (!numbers.empty() && numbers.front().kind == titem::word) numbers = items_of_text(numbers.front().text);
    titems items(numbers);
    const tpoint3 x = items.point(), y = items.point(), z = items.point(), shift = items.point();
    const double scale = items.number();
    for (tshape& edge : edges_) move_curve(edge, {scale * x, scale * y, scale * z, shift});
    return !items.failed();
  }

  const tsolid_records& records_;
  tallowance allowance_;  // of items, since many edges may share a curve
  std::vector<std::span<const titem>> definitions_;
  std::vector<tshape> edges_;
};

}  // namespace

std::optional<std::vector<tshape>> solid_edges(std::string_view shape) {
  const auto records = read_solid_records(shape);
  return records ? tedge_reader(*records, shape.size()).read() : std::nullopt;
}

}  // namespace kv::dwg
