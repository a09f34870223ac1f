#include "drawing/editing/transforms.hpp"

#include "common/records/lathe_parameters.hpp"
#include "drawing/contours/editing.hpp"
#include "drawing/document/derived.hpp"
#include "drawing/document/within_memory.hpp"
#include "drawing/editing/element_transforms.hpp"
#include "drawing/view/erasing.hpp"
#include "drawing/view/marking.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <cmath>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace kv {

namespace {

bool is_lathe_machining(const tdrawing_object& object) {
  return object.type == tt_usin && machine_of(object.parameters) == maq_torno;
}

// Around a transform that the operator sees: the selection disappears from the screen while it changes.
class tshown_change {
 public:
  tshown_change(tgraphic_view& view, bool shown, bool draws = true)
      : view_(view), shown_(shown), update_(draws ? std::make_unique<tupdate>(view) : nullptr) {
    if (shown_) draw_selected_elements(view, back_c);
  }
  ~tshown_change() {
    if (!shown_) return;
    draw_selected_elements(view_, null_c);
    mend_erased_picture(view_);
  }
  tshown_change(const tshown_change&) = delete;
  tshown_change& operator=(const tshown_change&) = delete;

 private:
  tgraphic_view& view_;
  bool shown_;
  std::unique_ptr<tupdate> update_;
};

tdrawing_object* create_copy(tgraphic_view& view, const tdrawing_object& object, std::string_view name,
                             bool keep_level) {
  tdrawing_object* copy = view.create_object(name, object.type);
  if (!copy) return nullptr;
  copy->height = object.height;
  copy->parameters = object.parameters;
  if (keep_level) copy->level = object.level;
  return copy;
}

// --- moving and turning

class tmover {
 public:
  tmover(tgraphic_view& view, const tmotion& motion, const ttransform_options& options)
      : view_(view),
        motion_(motion),
        options_(options),
        change_(view, options.shown, options.shown || !options.keep_marks) {}

  int run() {
    if (options_.only) return transform(*options_.only) ? 0 : fault::no_memory;
    for (tdrawing_object& object : view_.objects())
      if (!transform(object)) return fault::no_memory;
    return 0;
  }

 private:
  bool transform(tdrawing_object& object) {
    if (stays_in_place(root_object(object))) return true;
    if (options_.copies > 0 && !is_loose(object)) return copy_chain(object);
    if (object.type == tt_data) return true;
    // The contours that a lathe machining was made from move with it, but never turn.
    const bool with_bases =
        motion_.angle == 0 && options_.shown && is_lathe_machining(object) && object_selected(view_, object);
    if (!change(object, options_.all_elements)) return false;
    for (tdrawing_object* link = object.derived_link(); with_bases && link; link = link->derived_link())
      if (link->type == tt_data && !change(*link, true)) return false;
    return true;
  }

  telement moved(telement element, tipo_trajet type, int times) const {
    move_element(element, motion_.times(times), type);
    if (!options_.keep_marks) unselect_element(element);
    return element;
  }

  // --- in place, and copies of loose elements, which stay in their object

  bool change(tdrawing_object& object, bool all) {
    auto taken = [&](const telement& element) { return all || is_element_selected(element); };
    if (std::ranges::none_of(object.elements(), taken)) return true;
    const bool in_place = options_.copies <= 0;

    std::vector<telement> elements, made;
    auto make = [&](const telement& element, int times) {
      return made.emplace_back(moved(element, object.type, times));
    };
    auto make_all = [&] {
      elements.assign(object.elements().begin(), object.elements().end());
      for (telement& element : elements) {
        if (!taken(element)) continue;
        if (in_place) element = make(element, 1);
        for (int times = 1; times <= options_.copies; ++times) make(element, times);
      }
      if (!in_place) elements.insert(elements.end(), made.begin(), made.end());
    };
    if (!within_memory(make_all)) return false;
    object.set_elements(std::move(elements));
    if (!options_.keep_marks)
      for (const telement& element : made) view_.draw_element(element, object.height);
    return true;
  }

  // --- copies of whole chains, linked like the chain itself

  bool copy_chain(tdrawing_object& root) {
    if (root.source_link() || !object_selected(view_, root)) return true;
    std::vector<tdrawing_object*> sources;
    if (!within_memory([&] { sources.resize(static_cast<std::size_t>(options_.copies)); })) return false;
    for (const tdrawing_object* link = &root; link; link = link->derived_link())
      for (int times = 1; times <= options_.copies; ++times) {
        tdrawing_object*& source = sources[static_cast<std::size_t>(times) - 1];
        source = copy_link(*link, source, times);
        if (!source) return false;
      }
    return true;
  }

  tdrawing_object* copy_link(const tdrawing_object& object, tdrawing_object* source, int times) {
    tdrawing_object* copy =
        create_copy(view_, object, view_.unique_object_name(object.name(), times), options_.keep_level);
    if (!copy) return nullptr;
    if (source) link_objects(*source, *copy);
    const bool is_base = object.type == tt_data && is_lathe_machining(root_object(object));
    std::vector<telement> elements;
    auto copy_elements = [&] {
      for (const telement& element : object.elements())
        if (element.kind() == trcfx || element.kind() == trtec) elements.push_back(element);
        else if (is_base || is_element_selected(element)) elements.push_back(moved(element, object.type, times));
    };
    if (!within_memory(copy_elements)) return nullptr;
    copy->set_elements(std::move(elements));
    if (!options_.keep_marks && copy->type != tt_data) view_.draw_object_elements(*copy);
    return copy;
  }

  tgraphic_view& view_;
  tmotion motion_;
  const ttransform_options& options_;
  tshown_change change_;
};

// --- mirroring

class tmirror {
 public:
  tmirror(tgraphic_view& view, const tline& line, const tmirror_options& options)
      : view_(view), line_(line), options_(options), change_(view, true) {}

  int run() {
    constexpr tobject_types mirrored{tt_traj, tt_ordp, tt_ordc};
    if (!mirror_construction(view_.construction())) return fault::no_memory;
    for (tdrawing_object& object : view_.objects())
      if (mirrored.contains(object.type) && object_selected(view_, object) && !mirror_object(object))
        return fault::no_memory;
    return 0;
  }

 private:
  bool mirror_construction(tdrawing_object& construction) {
    std::vector<telement> elements, copies;
    auto mirror = [&] {
      elements.assign(construction.elements().begin(), construction.elements().end());
      for (telement& element : elements) {
        if (!is_element_selected(element)) continue;
        telement& mirrored = options_.copy ? copies.emplace_back(element) : element;
        mirror_element(mirrored, line_);
      }
      elements.insert(elements.end(), copies.begin(), copies.end());
    };
    if (!within_memory(mirror)) return false;
    construction.set_elements(std::move(elements));
    return true;
  }

  bool mirror_object(tdrawing_object& object) {
    tdrawing_object* result = options_.copy ? create_copy(view_, object, object.name(), options_.keep_level) : &object;
    if (!result) return false;
    std::vector<telement> elements;
    if (!within_memory([&] { elements.assign(object.elements().begin(), object.elements().end()); })) return false;
    for (telement& element : elements) mirror_element(element, line_);
    result->set_elements(std::move(elements));
    if (options_.reverse) reverse_contour(*result);
    build_link_path(view_, *result, true);
    return true;
  }

  tgraphic_view& view_;
  tline line_;
  const tmirror_options& options_;
  tshown_change change_;
};

// --- scaling

class tscaler {
 public:
  tscaler(tgraphic_view& view, const tscale_factors& factors, const tscale_options& options)
      : view_(view),
        factors_(factors),
        options_(options),
        object_(options.object ? *options.object : view.construction()),
        is_path_(object_.type == tt_traj),
        change_(view, options.shown, options.shown) {}

  int run() {
    if (!within_memory([&] { scale(); })) return fault::no_memory;
    tdrawing_object* result = &object_;
    if (options_.copy && is_path_) result = create_copy(view_, object_, object_.name(), options_.keep_level);
    if (!result) return fault::no_memory;
    result->set_elements(std::move(elements_));
    return 0;
  }

 private:
  void scale() {
    if (options_.copy && !is_path_) elements_.assign(object_.elements().begin(), object_.elements().end());
    std::vector<telement> further;  // chords of a loose arc stand behind all elements, those of a path in their place
    for (const telement& element : object_.elements()) {
      if (!options_.all_elements && !is_element_selected(element)) {
        if (!options_.copy) elements_.push_back(element);
        continue;
      }
      const std::size_t first = elements_.size();
      append_scaled(elements_, element, factors_);
      if (options_.copy || is_path_) continue;
      further.insert(further.end(), elements_.begin() + static_cast<std::ptrdiff_t>(first) + 1, elements_.end());
      elements_.resize(first + 1);
    }
    elements_.insert(elements_.end(), further.begin(), further.end());
  }

  tgraphic_view& view_;
  tscale_factors factors_;
  const tscale_options& options_;
  tdrawing_object& object_;
  bool is_path_;
  tshown_change change_;
  std::vector<telement> elements_;
};
}  // namespace

bool stays_in_place(const tdrawing_object& object) {
  if (!is_lathe_machining(object)) return false;
  const tusin_tor operation = tlathe_params::from(object.parameters).kind;
  return operation >= ut_rosca && operation <= ut_rosca_esp;
}

int move_objects(tgraphic_view& view, const tpolar& way, const ttransform_options& options) {
  const tmotion motion{.way = {way.distance * std::cos(way.angle), way.distance * std::sin(way.angle)}};
  return tmover(view, motion, options).run();
}

int polar_copy_objects(tgraphic_view& view, const tpoint& centre, double angle, const ttransform_options& options) {
  return tmover(view, {.centre = centre, .angle = angle}, options).run();
}

int mirror_objects(tgraphic_view& view, const tline& line, const tmirror_options& options) {
  return tmirror(view, line, options).run();
}

int scale_objects(tgraphic_view& view, double x_factor, double y_factor, const tscale_options& options) {
  return tscaler(view, {x_factor, y_factor, options.chord_tolerance}, options).run();
}

}  // namespace kv
