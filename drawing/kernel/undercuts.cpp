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
  // Whether a path may pass there. What lies nearer to the contour is an undercut.
  bool allows(const tpoint& point) const { return !is_nearer(point, 0.999 * distance_); }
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

// Where a piece is crossed first by a later one, which is the last of those that cross it there.
struct tcut {
  std::size_t by = 0;  // 0 = by none
  tpoint at;
};
struct trange {
  std::size_t begin = 0, end = 0;
};
// `crossing_with` gives the first crossing of a piece with that of an index, if there is one that counts.
template <class Crossing>
tcut first_cut(tpiece piece, const tbox_tree& boxes, const trange& later, const Crossing& crossing_with) {
  tcut cut;
  tbox reach = widened(piece.box, crossing_margin);
  for (std::size_t j = boxes.next(reach, later.begin); j < later.end; j = boxes.next(reach, j + 1)) {
    const std::optional<tpoint> crossing = crossing_with(piece, j);
    if (!crossing) continue;
    cut = {j, *crossing};
    end_piece_at(piece, cut.at);
    reach = widened(piece.box, crossing_margin);
  }
  return cut;
}

// Only where both pieces keep their distance do they form a corner of the true path. To cut at other crossings could
// tear it apart.
std::optional<tpoint> true_corner(const tpiece& a, const tpiece& b, bool meet_at_start, const tkept_distance& kept) {
  if (meet_at_start && !a.is_arc && !b.is_arc) return {};
  for (const tpoint& point : pieces_crossing(a, b, meet_at_start)) {
    const bool at_joint = same_point(point, a.end) && same_point(point, b.start);
    if (!at_joint && kept.allows(point)) return point;
  }
  return {};
}

// At each crossing the path goes on along the later piece; the loop between them is on its own.
tparts take_apart(std::vector<tpiece> path, const tkept_distance& kept) {
  const tbox_tree boxes(path);
  tparts parts;
  std::size_t i = 0;
  while (i + 2 < path.size()) {
    const tcut cut = first_cut(path[i], boxes, {i + 1, path.size()}, [&](const tpiece& piece, std::size_t j) {
      return true_corner(piece, path[j], i == 0 && j + 1 == path.size(), kept);
    });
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

// A tool can't follow a path that passed through the centre of an arc or that turns back at a corner that was closed.
// It may do so where loops were cut out, where a loop was cut off, and in the tip of a slot that it just fits into.
bool is_usable(const std::vector<tpiece>& path, int level, const tkept_distance& kept) {
  for (std::size_t k = 0; k < path.size(); ++k) {
    const bool last = k + 1 == path.size();
    const tpiece &a = path[k], &b = path[last ? 0 : k + 1];
    if (a.inverted) return false;
    if (!a.joint && !b.joint) continue;
    const bool cut = last ? level > 1 : a.ordinal + 1 != b.ordinal;
    if (!cut && turns_back(a, b) && !kept.allows(a.end)) return false;
  }
  return true;
}

// The tool would gouge the part, or move without cutting anything.
bool is_useless(const std::vector<tpiece>& path, const tkept_distance& kept) {
  const double length = path_length(path);
  if (length <= kept.distance() / 50 || std::abs(path_area(path)) < geo_tolerance * length) return true;
  double gouging = 0;
  for (const tpiece& piece : path)
    if (kept.is_nearer(piece_midpoint(piece), 0.99 * kept.distance())) gouging += piece_length(piece);
  return gouging > length / 4;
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
    if (is_usable(parts.path, level, kept)) found.push_back({std::move(parts.path), level});
  }
  return found;
}

std::size_t end_of_window(const std::vector<tpiece>& path, std::size_t i, int window) {
  return window == 0 ? path.size() : std::min(path.size(), i + static_cast<std::size_t>(std::max(window, 2)) + 1);
}

template <class Crossing>
void trim(std::vector<tpiece>& path, int window, bool adjacent, const Crossing& crossing_with) {
  const tbox_tree boxes(path);
  std::vector<tpiece> trimmed;
  std::size_t i = 0;
  while (i + 2 < path.size()) {
    const trange later{adjacent ? i + 1 : i + 2, end_of_window(path, i, window)};
    const tcut cut = first_cut(path[i], boxes, later, crossing_with);
    if (cut.by != 0) {
      end_piece_at(path[i], cut.at);
      start_piece_at(path[cut.by], cut.at);
    }
    trimmed.push_back(path[i]);
    i = cut.by != 0 ? cut.by : i + 1;
  }
  trimmed.insert(trimmed.end(), path.begin() + static_cast<std::ptrdiff_t>(i), path.end());
  path = std::move(trimmed);
}

// Where the ends of a contour come close to each other, those of its path may cross. Then they are the undercut, and
// not what lies between them.
void cut_ends(std::vector<tpiece>& path, int window, const tkept_distance& kept) {
  if (path.empty() || kept.allows(path.front().start) || kept.allows(path.back().end)) return;
  const tbox_tree boxes(path);
  for (std::size_t i = 0; i + 2 < path.size(); ++i) {
    const tcut cut =
        first_cut(path[i], boxes, {i + 1, end_of_window(path, i, window)},
                  [&](const tpiece& piece, std::size_t j) { return true_corner(piece, path[j], false, kept); });
    if (cut.by == 0) continue;
    tpiece behind = path[i];
    start_piece_at(behind, cut.at);
    if (!kept.allows(piece_midpoint(behind))) return;
    end_piece_at(path[cut.by], cut.at);
    path.resize(cut.by + 1);
    path[i] = behind;
    path.erase(path.begin(), path.begin() + static_cast<std::ptrdiff_t>(i));
    return;
  }
}

template <class Work>
void rework(tdrawing_object& path, const Work& work) {
  std::vector<tpiece> pieces = pieces_of(path.elements());
  work(pieces);
  std::vector<telement> elements = elements_of(pieces, path.elements());
  for (telement& element : elements) clear_element_flag(element, flag_joint | flag_inverted_arc);
  path.set_elements(std::move(elements));
}

}  // namespace

void trim_local_loops(std::vector<tpiece>& path, int window, bool adjacent) {
  const bool closed = !path.empty() && same_point(path.front().start, path.back().end);
  trim(path, window, adjacent, [&](const tpiece& piece, std::size_t j) -> std::optional<tpoint> {
    const bool ends = closed && j + 1 == path.size() && same_point(piece.start, path.front().start);
    if (ends && !piece.is_arc && !path[j].is_arc) return {};
    const tcrossing crossing = pieces_crossing(piece, path[j], ends);
    if (crossing.empty()) return {};
    return crossing[0];
  });
}

void trim_undercuts(std::vector<tpiece>& path, int window, const std::vector<tpiece>& contour, double distance) {
  const tkept_distance kept(contour, distance);
  cut_ends(path, window, kept);
  const bool closed = !path.empty() && same_point(path.front().start, path.back().end);
  trim(path, window, true, [&](const tpiece& piece, std::size_t j) {
    const bool ends = closed && j + 1 == path.size() && same_point(piece.start, path.front().start);
    return true_corner(piece, path[j], ends, kept);
  });
  trim_local_loops(path, window, true);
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
  std::erase_if(found, [&](const tclean_path& clean) { return is_useless(clean.pieces, kept); });
  return found;
}

}  // namespace kv
