#include "cam/lathe/tests/judge.hpp"

#include "cam/lathe/sequence/lathe_sequence.hpp"
#include "cam/lathe/tools/tool_outline.hpp"
#include "cam/tests/millings.hpp"
#include "common/sequences/sequence_files.hpp"
#include "drawing/contours/path_elements.hpp"
#include "drawing/kernel/offset.hpp"
#include "tests/support/scratch.hpp"

namespace kv::lathe_test {

namespace {

constexpr double accuracy = 0.01;

struct tspan {
  double low = 1e37, high = -1e37;
};

double column_x(long column) { return (static_cast<double>(column) + 0.37) * accuracy; }
long column_from(double x) { return std::lround(std::ceil(x / accuracy - 0.37)); }

// Calls back with every column that the border of a polygon crosses, and the height there.
void scan(const tpolygon& polygon, const auto& crossing) {
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const tpoint a = polygon[i], b = polygon[(i + 1) % polygon.size()];
    for (long c = column_from(std::min(a.x, b.x)), end = column_from(std::max(a.x, b.x)); c < end; ++c)
      crossing(c, a.y + (column_x(c) - a.x) / (b.x - a.x) * (b.y - a.y));
  }
}

// Counter-clockwise.
tpolygon hull(tpolygon points) {
  std::ranges::sort(points, {}, [](const tpoint& p) { return std::pair(p.x, p.y); });
  tpolygon hull;
  for (int half = 0; half < 2; ++half) {
    const std::size_t first = hull.size();
    for (const tpoint& p : points) {
      while (hull.size() >= first + 2 && cross(hull.back() - hull.end()[-2], p - hull.back()) < 1e-9) hull.pop_back();
      hull.push_back(p);
    }
    hull.pop_back();
    std::ranges::reverse(points);
  }
  return hull;
}

tpolygon grown(const tpolygon& convex, double distance) {
  tpolygon bigger;
  auto normal = [&](std::size_t i) {
    return point_at({}, 1, direction_from(convex[i % convex.size()], convex[(i + 1) % convex.size()]) - pi / 2);
  };
  for (std::size_t i = 1; i <= convex.size(); ++i) {
    const tpoint a = normal(i - 1), b = normal(i);
    bigger.push_back(convex[i % convex.size()] + distance / (1 + dot(a, b)) * (a + b));
  }
  return bigger;
}

class tbody {
 public:
  explicit tbody(const tpolygon& polygon) {
    const auto [least, most] = std::ranges::minmax(polygon, {}, &tpoint::x);
    first_ = column_from(least.x);
    std::vector<std::vector<double>> heights(column_from(most.x) - first_);
    scan(polygon, [&](long column, double y) { heights[column - first_].push_back(y); });
    for (std::vector<double>& column : heights) {
      std::ranges::sort(column);
      columns_.emplace_back();
      for (std::size_t i = 1; i < column.size(); i += 2) columns_.back().push_back({column[i - 1], column[i]});
    }
  }

  bool meets(const tpolygon& convex) {
    bool met = false;
    each_column(convex, [&](std::vector<tspan>& material, const tspan& tool) {
      for (const tspan& span : material) met = met || std::min(span.high, tool.high) > std::max(span.low, tool.low);
    });
    return met;
  }

  void remove(const tpolygon& convex) {
    each_column(convex, [](std::vector<tspan>& material, const tspan& tool) {
      for (std::size_t i = material.size(); i-- > 0;) {
        const tspan span = material[i];
        if (span.high <= tool.low || span.low >= tool.high) continue;
        material.erase(material.begin() + i);
        if (span.low < tool.low - 1e-4) material.push_back({span.low, tool.low});
        if (span.high > tool.high + 1e-4) material.push_back({tool.high, span.high});
      }
    });
  }

  double area() const {
    double sum = 0;
    for (const std::vector<tspan>& column : columns_)
      for (const tspan& span : column) sum += (span.high - span.low) * accuracy;
    return sum;
  }

 private:
  void each_column(const tpolygon& convex, const auto& visit) {
    const auto [least, most] = std::ranges::minmax(convex, {}, &tpoint::x);
    const long first = column_from(least.x);
    std::vector<tspan> spans(column_from(most.x) - first);
    scan(convex, [&](long column, double y) {
      tspan& span = spans[column - first];
      span = {std::min(span.low, y), std::max(span.high, y)};
    });
    for (long c = std::max(first, first_); c < first + std::ssize(spans) && c < first_ + std::ssize(columns_); ++c)
      visit(columns_[c - first_], spans[c - first]);
  }

  long first_ = 0;
  std::vector<std::vector<tspan>> columns_;
};

tpolygon points_along(const telement& element) {
  const int chords = element.kind() == accir ? arc_chord_steps(element.arc(), 0.002).count : 1;
  tpolygon points;
  for (int i = 0; i <= chords; ++i) points.push_back(element_point_at(element, double(i) / chords));
  return points;
}

// A blade has no back end.
tpolygon tool_polygon(const tlathe_tool_data& tool) {
  tmoves edges = moves_of(*build_lathe_tool_outline(tool));
  if (edges[0].kind() == trcir)
    for (int i = 0; i < 4; ++i)
      edges.push_back(arc_element({edges[0].arc().centre, i * pi / 2 - pi, (i - 1) * pi / 2, edges[0].arc().radius}));
  std::erase_if(edges, std::not_fn(is_path_element));
  tpolygon points = polygon(edges);
  if (tool.kind == tft_sangrar) {
    points.push_back(point_at(start_of(edges), -30, edges.front().segment().angle));
    points.push_back(point_at(end_of(edges), 30, edges.back().segment().angle));
  }
  return hull(points);
}

tmoves written_records(tdocument& drawing, const tdrawing_object& operation) {
  const tscratch folder;
  clear_sequence_list(drawing.sequences());
  tsequence& sequence = *add_sequence(drawing.sequences());
  sequence.items = {tseq_item(sq_pon, {100, 100}), tseq_item::object(operation.id())};
  EXPECT_EQ(write_lathe_sequence(drawing, folder / "part.kvr", 1).error, 0);
  return milling_test::records_in(seq_file_name(folder / "part.kvr", 1));
}

// The control lays compensated moves a nose radius to their side.
tmoves as_driven(tmoves moves, const tlathe_tool& tool) {
  std::erase_if(moves, std::not_fn(is_path_element));
  auto is_compensated = [](const telement& move) { return is_side(element_compensation(move)); };
  const auto first = std::ranges::find_if(moves, is_compensated),
             last = std::find_if_not(first, moves.end(), is_compensated);
  if (first == last) return moves;
  tdocument scratch;
  tmoves beside = moves_of(
      *offset_path(scratch, work_contour(scratch, {first, last}), to_side(tool.compensation, tool.nose_radius)));
  if (!tool.centred) shift_moves(beside, tool.nose_radius * orientation_vector(tool.orientation));
  end_element_at(first[-1], start_of(beside));
  moves.insert(moves.erase(first, last), beside.begin(), beside.end());
  return moves;
}

// The second register puts a blade's other corner on the point.
tpoint register_shift(const telement& move, const tlathe_tool& tool) {
  if (element_comp_register(move) != tool.second_register || tool.centred) return {};
  return point_at({}, tool.mirrored ? -tool.width : tool.width, tool.angle + pi / 2);
}

tpolygon swept(const tpolygon& tool, const tpoint& from, const tpoint& to) {
  tpolygon points;
  for (const tpoint& point : tool) points.insert(points.end(), {point + from, point + to});
  return hull(points);
}

}  // namespace

tpolygon polygon(const tmoves& profile, const tpolygon& closing) {
  tpolygon points;
  for (const telement& element : profile) std::ranges::copy(points_along(element), std::back_inserter(points));
  points.insert(points.end(), closing.begin(), closing.end());
  return points;
}

tpolygon rectangle(const tpoint& a, const tpoint& b) { return {a, {a.x, b.y}, b, {b.x, a.y}}; }

tverdict judge(tdocument& drawing, const tlathe_result& operation, const tpolygon& stock, const tpolygon& part,
               double allowance) {
  if (!operation.object) return {"error " + std::to_string(operation.error)};
  const tmoves records = written_records(drawing, *operation.object);
  const tlathe_tool tool = tlathe_tool::from(*std::ranges::find(records, trtor, &telement::kind));
  const tpolygon cutting = tool_polygon(lathe_tool_shape(tool));
  const tpolygon bumping = grown(cutting, -accuracy), gouging = grown(cutting, allowance - accuracy);
  tbody material(stock), kept(part);
  std::string gouge, crash;
  const tmoves moves = as_driven(records, tool);
  tpoint at = start_of(moves) + register_shift(moves.front(), tool);
  if (material.meets(swept(bumping, at, at))) crash = "starts in material at " + milling_test::shown(moves.front());
  for (const telement& move : moves) {
    const tpolygon points = points_along(move);
    for (const tpoint& point : std::span(points).subspan(1)) {
      const tpoint to = point + register_shift(move, tool);
      if (gouge.empty() && kept.meets(swept(gouging, at, to))) gouge = "gouge: " + milling_test::shown(move) + "; ";
      if (!is_rapid(move)) material.remove(swept(cutting, at, to));
      else if (crash.empty() && material.meets(swept(bumping, at, to))) crash = "crash: " + milling_test::shown(move);
      at = to;
    }
  }
  return {gouge + crash, material.area() - kept.area()};
}

}  // namespace kv::lathe_test
