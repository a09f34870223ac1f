#include "cam/wire/taper_edits.hpp"

#include "cam/faults.hpp"
#include "cam/paths/work_contours.hpp"
#include "cam/wire/taper_image.hpp"
#include "common/geometry/arcs.hpp"
#include "common/geometry/lines.hpp"
#include "drawing/contours/path_elements.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

namespace kv {

namespace {

constexpr int lead_is_fixed = 300;

// --- an arc between its neighbours

// The move before, the arc, the move behind.
using tcorner = std::span<telement, 3>;
using tpath_corner = std::span<const telement, 3>;

// Between parallel segments the radius follows from their distance.
int fit_between_segments(tcorner image, tpath_corner path, double radius) {
  const tarc model = path[1].arc();
  const tsegment before = image[0].segment(), behind = image[2].segment();
  tarc arc = model;
  const auto corner = lines_meeting(path[0].segment().line(), path[2].segment().line()).points;
  if (corner.empty()) {
    arc.centre = middle_of(before.end, behind.start);
    arc.radius = std::copysign(point_distance(behind.start, arc.centre), model.radius);
    image[1].set_arc(arc);
    return 0;
  }
  const tpoint bisector = direction_vector(behind.angle) - direction_vector(before.angle);
  const double length = point_distance({}, bisector);
  if (length < geo_tolerance) return geo_fault::no_solution;
  const auto image_corner = lines_meeting(before.line(), behind.line()).points;
  const tpoint shift = image_corner.empty() ? tpoint{} : image_corner[0] - corner[0];
  // The centre of an arc of more than half a turn lies on the other side of the corner.
  const double to_centre =
      std::copysign(point_distance(corner[0], model.centre), dot(bisector, model.centre - corner[0]));
  arc.centre = model.centre + shift + to_centre * (radius / std::abs(model.radius) - 1) / length * bisector;
  arc.radius = std::copysign(radius, model.radius);
  image[1].set_arc(arc);
  end_element_at(image[0], arc_end_points(arc).start);
  start_element_at(image[2], arc_end_points(arc).end);
  return 0;
}

// All that run from one whole line or circle to the other.
tmoves fillets_between(const telement& before, const telement& behind, double radius) {
  clear_geometry_error();
  if (before.kind() == sgret) fillet_arcs_between_segment_and_arc(before.segment(), behind.arc(), radius, true, true);
  else if (behind.kind() == accir) fillet_arcs_between_arcs(before.arc(), behind.arc(), radius, true, true);
  else fillet_arcs_between_segment_and_arc(behind.segment(), before.arc(), radius, true, true);
  tmoves fillets(geo_construction.begin(), geo_construction.end());
  if (behind.kind() == sgret) std::ranges::for_each(fillets, reverse_geometry);
  return fillets;
}

// True when it was taken: it is tangent to both neighbours, which don't cross, and turns about as far as the path.
bool try_fillet(tcorner image, const telement& fillet, double path_sweep) {
  constexpr double most_stretch = 1.4;
  telement before = image[0], behind = image[2];
  end_element_at(before, element_start_point(fillet));
  start_element_at(behind, element_end_point(fillet));
  const double stretch = path_sweep / arc_sweep(fillet.arc());
  if (has_kink(before, fillet) || has_kink(fillet, behind) || !elements_meeting(before, behind, false).points.empty() ||
      !(stretch > 1 / most_stretch && stretch < most_stretch))
    return false;
  image[0] = before;
  image[1].set_arc(fillet.arc());
  image[2] = behind;
  return true;
}

int pick_fillet(tcorner image, const tarc& model, double radius) {
  tmoves fillets = fillets_between(image[0], image[2], radius);
  std::erase_if(fillets, [&](const telement& fillet) { return fillet.arc().radius * model.radius < 0; });
  if (fillets.empty()) return std::exchange(geo_error, 0);
  for (const telement& fillet : fillets)
    if (try_fillet(image, fillet, arc_sweep(model))) return 0;
  return geo_fault::no_solution;
}

// --- the edits

// Works on the moves without the stop points between them; they count from 0.
class ttaper_editor {
 public:
  explicit ttaper_editor(const twire_chain& chain)
      : chain_(chain), path_(moves_of(*chain.path)), image_(moves_of(*chain.second)) {
    for (tmoves* moves : {&path_, &image_}) std::erase_if(*moves, std::not_fn(is_path_element));
  }

  int error() const { return error_; }

  void set_segment_taper(std::size_t i, const ttaper_change& change, const std::optional<tpoint>& pick) {
    const tsegment nominal = path_[i].segment();
    double at_start = offset(change), at_end = at_start;
    if (pick && is_shorter(point_distance(*pick, nominal.start), point_distance(*pick, nominal.end)))
      at_end = signed_distance_to_line(element_end_point(image_[i]), nominal.line());
    else if (pick) at_start = signed_distance_to_line(element_start_point(image_[i]), nominal.line());
    image_[i] = move_segment_sideways(path_[i], at_start, at_end);
    if (change.change_previous && i > 0) follow_segment(i, i - 1, {change.angle, true, false});
    if (change.change_next && i + 1 < image_.size()) follow_segment(i, i + 1, {change.angle, false, true});
  }

  void set_arc_taper(std::size_t i, const ttaper_change& change) {
    image_[i] = conic_arc(path_[i], offset(change));
    if (change.change_previous && i > 0) follow_arc(i - 1, end_element_at, element_start_point(image_[i]));
    if (change.change_next && i + 1 < image_.size()) follow_arc(i + 1, start_element_at, element_end_point(image_[i]));
  }

  // With the radius of the path.
  void fit_arc(std::size_t i) { fit_arc(i, path_[i].arc().radius); }

  void fit_arc(std::size_t i, double radius) {
    if (i == 0 || i + 1 >= image_.size()) return;
    const tcorner image(&image_[i - 1], 3);
    const tpath_corner path(&path_[i - 1], 3);
    radius = std::abs(radius);
    const bool straight = path[0].kind() == sgret && path[2].kind() == sgret;
    const int error = straight ? fit_between_segments(image, path, radius) : pick_fillet(image, path[1].arc(), radius);
    if (error_ == 0) error_ = error;
  }

  // With its stop points, each at the end of the move before it.
  tmoves image() const {
    tmoves elements = moves_of(*chain_.second);
    auto edited = image_.begin();
    for (telement& element : elements) {
      if (is_path_element(element)) {
        element = *edited++;
        element.set_colour(usiaux_c);
      } else if (edited != image_.begin()) {
        element.set_point(element_end_point(edited[-1]));
      }
    }
    return elements;
  }

 private:
  double offset(const ttaper_change& change) const {
    return taper_offset(change.angle, chain_.path->height, chain_.second->height);
  }

  void follow_segment(std::size_t segment, std::size_t i, const ttaper_change& onwards) {
    if (image_[i].kind() == sgret) join_moves(image_[std::min(i, segment)], image_[std::max(i, segment)]);
    else if (is_lead(image_[i])) set_arc_taper(i, onwards);
    else fit_arc(i);
  }

  void follow_arc(std::size_t i, void (*move_end)(telement&, const tpoint&), const tpoint& joint) {
    if (image_[i].kind() == accir) return fit_arc(i);
    move_end(image_[i], joint);
    image_[i] = settled(image_[i]);
  }

  const twire_chain& chain_;
  tmoves path_, image_;
  int error_ = 0;
};

void store_image(tdocument& document, twire_chain& chain, tmoves image) {
  chain.second->set_elements(std::move(image));
  chain.parameters.taper_edited = true;
  chain.path->parameters = chain.parameters.block();
  refresh_decoration(document, chain);
}

int edit_taper(tdocument& document, tdrawing_object& object, int k, tipo_elem_traj kind,
               const std::function<void(ttaper_editor&, std::size_t)>& edit) {
  twire_chain chain = wire_chain_of(object);
  if (chain.error != 0) return chain.error;
  const std::span<const telement> path = chain.path->elements(), old_image = chain.second->elements();
  if (chain.parameters.kind != ue_inclin) return fault::unfit_element;
  if (!std::ranges::equal(path, old_image, {}, &telement::kind, &telement::kind)) return fault::contours_do_not_match;
  if (k <= 1 || k >= chain.path->element_count()) return fault::end_element_is_fixed;
  if (path[k - 1].kind() != kind) return 0;
  if (is_lead(path[k - 1])) return lead_is_fixed;

  ttaper_editor editor(chain);
  edit(editor, std::ranges::count_if(path.first(k - 1), is_path_element));
  tmoves image = editor.image();
  if (editor.error() != 0 && image[k - 1] == old_image[k - 1]) return editor.error();
  store_image(document, chain, std::move(image));
  return editor.error();
}

}  // namespace

int edm_set_segment_taper(tdocument& document, tdrawing_object& path, int k, const ttaper_change& change,
                          const std::optional<tpoint>& pick) {
  return edit_taper(document, path, k, sgret,
                    [&](ttaper_editor& editor, std::size_t i) { editor.set_segment_taper(i, change, pick); });
}

int edm_set_element_taper(tdocument& document, tdrawing_object& path, int k, const ttaper_change& change) {
  return edit_taper(document, path, k, accir,
                    [&](ttaper_editor& editor, std::size_t i) { editor.set_arc_taper(i, change); });
}

int edm_edit_element(tdocument& document, tdrawing_object& path, int k, double radius) {
  return edit_taper(document, path, k, accir, [&](ttaper_editor& editor, std::size_t i) { editor.fit_arc(i, radius); });
}

int edm_reedit_element(tdocument& document, tdrawing_object& path, int k) {
  return edit_taper(document, path, k, accir, [](ttaper_editor& editor, std::size_t i) { editor.fit_arc(i); });
}

}  // namespace kv
