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

bool is_short(const tpiece& piece) { return piece_length(piece) < 1e-5; }

void straighten_short_arc(tpiece& piece) {
  constexpr double shortest = 0.005;
  if (!piece.is_arc || piece_length(piece) >= shortest || same_point(piece.start, piece.end)) return;
  tpiece segment = piece_of(tsegment{piece.start, piece.end, direction_from(piece.start, piece.end)});
  segment.ordinal = piece.ordinal;
  segment.source = piece.source;
  segment.plain = true;
  piece = segment;
}

// A stretch of a path, from a piece to a later one, both of which may have been cut.
struct tstretch {
  const std::vector<tpiece>& path;
  std::size_t begin = 0, last = 0;
  tpiece first_piece = path[begin], last_piece = path[last];
  const tpiece& operator[](std::size_t i) const { return i == begin ? first_piece : i == last ? last_piece : path[i]; }
  bool is_closed() const { return same_point(first_piece.start, last_piece.end); }
};

// Where a piece is crossed first by a later one, which is the last of those that cross it there.
struct tcut {
  std::size_t by = 0;  // 0 = by none
  tpoint at;
};
struct trange {
  std::size_t begin = 0, end = 0;
};
// `crossing` gives the first crossing of two pieces that counts; it is told when they are the ends of a closed path.
template <class Crossing>
tcut first_cut(const tstretch& path, const tbox_tree& boxes, std::size_t i, tpiece piece, const trange& later,
               const Crossing& crossing) {
  tcut cut;
  tbox reach = widened(piece.box, crossing_margin);
  for (std::size_t j = boxes.next(reach, later.begin); j < later.end; j = boxes.next(reach, j + 1)) {
    const bool ends = i == path.begin && j == path.last && path.is_closed();
    const std::optional<tpoint> point = crossing(piece, path[j], ends);
    if (!point) continue;
    cut = {j, *point};
    end_piece_at(piece, cut.at);
    reach = widened(piece.box, crossing_margin);
  }
  return cut;
}

// Only where both pieces keep their distance do they form a corner of the true path. To cut at other crossings could
// tear it apart.
std::optional<tpoint> true_corner(const tpiece& a, const tpiece& b, bool ends, const tkept_distance& kept) {
  if (ends && !a.is_arc && !b.is_arc) return {};
  for (const tpoint& point : pieces_crossing(a, b, ends)) {
    const bool at_joint = same_point(point, a.end) && same_point(point, b.start);
    if (!at_joint && kept.allows(point)) return point;
  }
  return {};
}

std::optional<tpoint> any_crossing(const tpiece& a, const tpiece& b, bool ends) {
  if (ends && !a.is_arc && !b.is_arc) return {};
  const tcrossing crossing = pieces_crossing(a, b, ends);
  if (crossing.empty()) return {};
  return crossing[0];
}

// At each crossing the path goes on along the later piece; the loop between them is on its own.
struct tparts {
  std::vector<tpiece> path;
  std::vector<tstretch> loops;
};
tparts take_apart(const tstretch& path, const tbox_tree& boxes, const tkept_distance& kept) {
  const auto corner = [&](const tpiece& a, const tpiece& b, bool ends) { return true_corner(a, b, ends, kept); };
  tparts parts;
  std::size_t i = path.begin;
  tpiece piece = path[i];
  while (i + 2 <= path.last) {
    const tcut cut = first_cut(path, boxes, i, piece, {i + 1, path.last + 1}, corner);
    if (cut.by == 0) {
      parts.path.push_back(piece);
      piece = path[++i];
      continue;
    }
    tstretch loop{path.path, i, cut.by, piece, path[cut.by]};
    start_piece_at(loop.first_piece, cut.at);
    end_piece_at(loop.last_piece, cut.at);
    parts.loops.push_back(loop);
    end_piece_at(piece, cut.at);
    parts.path.push_back(piece);
    i = cut.by;
    piece = path[i];
    start_piece_at(piece, cut.at);
  }
  parts.path.push_back(piece);
  while (i < path.last) parts.path.push_back(path[++i]);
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

void drop_short_ends(tstretch& path) {
  while (path.begin < path.last && is_short(path.first_piece)) {
    path.first_piece = tpiece(path[path.begin + 1]);
    ++path.begin;
  }
  while (path.begin < path.last && is_short(path.last_piece)) {
    path.last_piece = tpiece(path[path.last - 1]);
    --path.last;
  }
  straighten_short_arc(path.first_piece);
  straighten_short_arc(path.last_piece);
}

std::vector<tclean_path> all_loops(std::vector<tpiece> path, const tkept_distance& kept) {
  drop_short_pieces(path);
  if (path.empty()) return {};
  int ordinal = 0;
  for (tpiece& piece : path) piece.ordinal = ++ordinal;

  struct twaiting {
    tstretch path;
    int level = 1;
  };
  const tbox_tree boxes(path);
  std::vector<tclean_path> found;
  std::vector<twaiting> waiting{{{path, 0, path.size() - 1}}};
  while (!waiting.empty()) {
    twaiting next = waiting.back();
    waiting.pop_back();
    drop_short_ends(next.path);
    tparts parts = take_apart(next.path, boxes, kept);
    for (auto loop = parts.loops.rbegin(); loop != parts.loops.rend(); ++loop)
      waiting.push_back({*loop, next.level + 1});
    drop_short_pieces(parts.path);
    if (is_usable(parts.path, next.level, kept)) found.push_back({std::move(parts.path), next.level});
  }
  return found;
}

std::size_t end_of_window(const std::vector<tpiece>& path, std::size_t i, int window) {
  return window == 0 ? path.size() : std::min(path.size(), i + static_cast<std::size_t>(std::max(window, 2)) + 1);
}

template <class Crossing>
void trim(std::vector<tpiece>& path, int window, bool adjacent, const Crossing& crossing) {
  if (path.size() < 3) return;
  const tbox_tree boxes(path);
  const tstretch whole{path, 0, path.size() - 1};
  std::vector<tpiece> trimmed;
  std::size_t i = 0;
  tpiece piece = path[i];
  while (i + 2 < path.size()) {
    const trange later{adjacent ? i + 1 : i + 2, end_of_window(path, i, window)};
    const tcut cut = first_cut(whole, boxes, i, piece, later, crossing);
    if (cut.by != 0) end_piece_at(piece, cut.at);
    trimmed.push_back(piece);
    i = cut.by != 0 ? cut.by : i + 1;
    piece = path[i];
    if (cut.by != 0) start_piece_at(piece, cut.at);
  }
  trimmed.push_back(piece);
  while (++i < path.size()) trimmed.push_back(path[i]);
  path = std::move(trimmed);
}

// Where the ends of a contour come close to each other, those of its path may cross. Then they are the undercut, and
// not what lies between them.
template <class Crossing>
void cut_ends(std::vector<tpiece>& path, int window, const tkept_distance& kept, const Crossing& corner) {
  if (path.size() < 3 || kept.allows(path.front().start) || kept.allows(path.back().end)) return;
  const tbox_tree boxes(path);
  const tstretch whole{path, 0, path.size() - 1};
  for (std::size_t i = 0; i + 2 < path.size(); ++i) {
    const tcut cut = first_cut(whole, boxes, i, path[i], {i + 1, end_of_window(path, i, window)}, corner);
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
  trim(path, window, adjacent, any_crossing);
}

void trim_undercuts(std::vector<tpiece>& path, int window, const std::vector<tpiece>& contour, double distance) {
  const tkept_distance kept(contour, distance);
  const auto corner = [&](const tpiece& a, const tpiece& b, bool ends) { return true_corner(a, b, ends, kept); };
  cut_ends(path, window, kept, corner);
  trim(path, window, true, corner);
  trim_local_loops(path, window, true);
}

void trim_local_loops(tdrawing_object& path, int window, bool adjacent) {
  rework(path, [&](std::vector<tpiece>& pieces) { trim_local_loops(pieces, window, adjacent); });
}

void drop_short_elements(tdrawing_object& path) { rework(path, drop_short_pieces); }

void drop_short_pieces(std::vector<tpiece>& path) {
  std::erase_if(path, is_short);
  std::ranges::for_each(path, straighten_short_arc);
}

std::vector<tclean_path> remove_undercuts(std::vector<tpiece> path, const std::vector<tpiece>& contour,
                                          double distance) {
  const tkept_distance kept(contour, distance);
  std::vector<tclean_path> found = all_loops(std::move(path), kept);
  std::erase_if(found, [&](const tclean_path& clean) { return is_useless(clean.pieces, kept); });
  return found;
}

}  // namespace kv
