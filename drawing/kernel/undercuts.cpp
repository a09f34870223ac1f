#include "drawing/kernel/undercuts.hpp"

#include "common/geometry/elements.hpp"
#include "drawing/kernel/box_tree.hpp"

#include <algorithm>
#include <cmath>
#include <utility>
namespace kv {
namespace {
constexpr double crossing_margin = 0.001;

double distance_to(const tpoint& point, const tpiece& piece) {
  return (piece.is_arc ? nearest_on_arc(point, piece.arc, {piece.start, piece.end})
                       : nearest_on_segment(point, piece.segment()))
      .distance;
}

// The contour that a path keeps its distance from.
class tkept_distance {
 public:
  tkept_distance(const std::vector<tpiece>& contour, double distance)
      : contour_(contour), boxes_(contour), distance_(distance) {}
  double distance() const { return distance_; }
  bool is_nearer(const tpoint& point, double than) const {
    const tbox reach = widened({point.x, point.y, point.x, point.y}, than);
    for (std::size_t i = boxes_.next(reach, 0); i < contour_.size(); i = boxes_.next(reach, i + 1))
      if (distance_to(point, contour_[i]) < than) return true;
    return false;
  }

 private:
  const std::vector<tpiece>& contour_;
  tbox_tree boxes_;
  double distance_;
};

struct tparts {
  std::vector<tpiece> path;
  std::vector<std::vector<tpiece>> loops;
};

std::optional<tpoint> crossing_that_counts(const tpiece& a, const tpiece& b, bool meet_at_start,
                                           const tkept_distance& kept) {
  if (meet_at_start && !a.is_arc && !b.is_arc) return {};
  for (const tpoint& point : pieces_crossing(a, b, meet_at_start)) {
    const bool at_joint = same_point(point, a.end) && same_point(point, b.start);
    if (!at_joint && !kept.is_nearer(point, 0.999 * kept.distance())) return point;
  }
  return {};
}

// Where a piece is crossed first by a later one, which is the last of those that cross it there.
struct tcut {
  std::size_t by = 0;  // 0 = by none
  tpoint at;
};
tcut first_cut(const std::vector<tpiece>& path, const tbox_tree& boxes, std::size_t i, const tkept_distance& kept) {
  tcut cut;
  tpiece piece = path[i];
  tbox reach = widened(piece.box, crossing_margin);
  for (std::size_t j = boxes.next(reach, i + 1); j < path.size(); j = boxes.next(reach, j + 1)) {
    const auto crossing = crossing_that_counts(piece, path[j], i == 0 && j + 1 == path.size(), kept);
    if (!crossing) continue;
    cut = {j, *crossing};
    end_piece_at(piece, cut.at);
    reach = widened(piece.box, crossing_margin);
  }
  return cut;
}

// At each crossing the path goes on along the later piece; the loop between them is on its own.
tparts take_apart(std::vector<tpiece> path, const tkept_distance& kept) {
  const tbox_tree boxes(path);
  tparts parts;
  std::size_t i = 0;
  while (i + 2 < path.size()) {
    const tcut cut = first_cut(path, boxes, i, kept);
    if (cut.by == 0) {
      parts.path.push_back(path[i++]);
      continue;
    }
    std::vector<tpiece> loop(path.begin() + static_cast<std::ptrdiff_t>(i),
                             path.begin() + static_cast<std::ptrdiff_t>(cut.by) + 1);
    start_piece_at(loop.front(), cut.at);
    end_piece_at(loop.back(), cut.at);
    parts.loops.push_back(std::move(loop));
    end_piece_at(path[i], cut.at);
    parts.path.push_back(path[i]);
    start_piece_at(path[cut.by], cut.at);
    i = cut.by;
  }
  parts.path.insert(parts.path.end(), path.begin() + static_cast<std::ptrdiff_t>(i), path.end());
  return parts;
}

bool turns_back(const tpiece& a, const tpiece& b) {
  return std::cos(piece_direction(a, true) - piece_direction(b, false)) <= -0.9;
}

// A tool can't follow a path that passed through the centre of an arc or turns back at a corner that was closed.
// Where loops were cut out it may turn back, and so do the ends of a loop.
bool is_usable(const std::vector<tpiece>& path, int level) {
  for (std::size_t k = 0; k < path.size(); ++k) {
    const bool last = k + 1 == path.size();
    const tpiece &a = path[k], &b = path[last ? 0 : k + 1];
    if (a.inverted) return false;
    if (!a.joint && !b.joint) continue;
    const bool cut = last ? level > 1 : a.ordinal + 1 != b.ordinal;
    if (!cut && turns_back(a, b)) return false;
  }
  return true;
}

bool gouges(const std::vector<tpiece>& path, const tkept_distance& kept) {
  double length = 0;
  for (const tpiece& piece : path) length += piece_length(piece);
  if (length <= kept.distance() / 50) return true;
  return std::ranges::any_of(
      path, [&](const tpiece& piece) { return kept.is_nearer(piece_midpoint(piece), 0.99 * kept.distance()); });
}

std::vector<tclean_path> all_loops(std::vector<tpiece> path, const tkept_distance& kept) {
  std::vector<tclean_path> found, waiting;
  waiting.push_back({std::move(path)});
  while (!waiting.empty()) {
    auto [pieces, level] = std::move(waiting.back());
    waiting.pop_back();
    drop_short_pieces(pieces);
    int ordinal = 0;
    for (tpiece& piece : pieces) piece.ordinal = ++ordinal;
    tparts parts = take_apart(std::move(pieces), kept);
    for (auto loop = parts.loops.rbegin(); loop != parts.loops.rend(); ++loop)
      waiting.push_back({std::move(*loop), level + 1});
    drop_short_pieces(parts.path);
    if (is_usable(parts.path, level)) found.push_back({std::move(parts.path), level});
  }
  return found;
}

template <class Work>
void rework(tdrawing_object& path, const Work& work) {
  std::vector<tpiece> pieces = pieces_of(path.elements());
  work(pieces);
  path.set_elements(elements_of(pieces, path.elements()));
}

}  // namespace

void trim_local_loops(std::vector<tpiece>& path, int window, bool adjacent) {
  const tbox_tree boxes(path);
  const std::size_t reach = window == 0 ? path.size() : static_cast<std::size_t>(std::max(window, 2));
  std::vector<tpiece> kept;
  std::size_t i = 0;
  while (i + 2 < path.size()) {
    tpiece& piece = path[i];
    const std::size_t end = std::min(path.size(), i + reach + 1);
    std::size_t found = i + 1;
    tbox near = widened(piece.box, crossing_margin);
    for (std::size_t j = boxes.next(near, adjacent ? i + 1 : i + 2); j < end; j = boxes.next(near, j + 1)) {
      const tcrossing crossing = pieces_crossing(piece, path[j]);
      if (crossing.empty()) continue;
      end_piece_at(piece, crossing[0]);
      start_piece_at(path[j], crossing[0]);
      near = widened(piece.box, crossing_margin);
      found = j;
    }
    kept.push_back(piece);
    i = found;
  }
  kept.insert(kept.end(), path.begin() + static_cast<std::ptrdiff_t>(i), path.end());
  path = std::move(kept);
}

void trim_local_loops(tdrawing_object& path, int window, bool adjacent) {
  rework(path, [&](std::vector<tpiece>& pieces) { trim_local_loops(pieces, window, adjacent); });
}

void drop_short_elements(tdrawing_object& path) { rework(path, drop_short_pieces); }

void drop_short_pieces(std::vector<tpiece>& path) {
  constexpr double shortest = 1e-5, shortest_arc = 0.005;
  std::erase_if(path, [](const tpiece& piece) { return piece_length(piece) < shortest; });
  for (tpiece& piece : path) {
    if (!piece.is_arc || piece_length(piece) >= shortest_arc || same_point(piece.start, piece.end)) continue;
    tpiece segment = piece_of(tsegment{piece.start, piece.end, direction_from(piece.start, piece.end)});
    segment.ordinal = piece.ordinal;
    segment.source = piece.source;
    segment.plain = true;
    piece = segment;
  }
}

std::vector<tclean_path> remove_undercuts(std::vector<tpiece> path, const std::vector<tpiece>& contour,
                                          double distance) {
  const tkept_distance kept(contour, distance);
  std::vector<tclean_path> found = all_loops(std::move(path), kept);
  std::erase_if(found, [&](const tclean_path& clean) { return gouges(clean.pieces, kept); });
  return found;
}

}  // namespace kv
