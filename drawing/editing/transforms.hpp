#pragma once
// Moves, turns, mirrors and scales what is selected, itself or as copies: elements of the construction and of ties one
// by one, other objects with their whole chain. Every call answers 0, or 8 when the memory does not suffice; what was
// done until then stays.
#include "drawing/view/view.hpp"

namespace kv {

// Lathe threads, taps and drillings, which follow from the turned part itself: no transform takes them.
bool stays_in_place(const tdrawing_object& object);

struct ttransform_options {
  tdrawing_object* only = nullptr;  // null = the whole drawing
  int copies = 0;                   // 0 = the objects themselves; copy n is moved or turned n times
  bool all_elements = false;        // of the objects themselves, not only the selected ones
  bool shown = false;               // to the operator: the selection leaves the screen, and comes back changed
  bool keep_marks = false;          // what was moved stays selected; else it is drawn at once
  bool keep_level = false;          // of copied objects
};
// The places in a machining's parameters go along, such as entry points. A milling then belongs to the contours that
// came along, too, or to none. What a turning operation is made from moves with it, but never turns.
int move_objects(tgraphic_view& view, const tpolar& way, const ttransform_options& options = {});
// Counter-clockwise for a positive angle. The section profile of a contour that turns is only moved.
int polar_copy_objects(tgraphic_view& view, const tpoint& centre, double angle, const ttransform_options& options = {});

struct tmirror_options {
  bool copy = false;
  bool reverse = false;  // paths and ordered objects run the other way then
  bool keep_level = false;
};
// The selected construction elements, paths, ordered points and ordered circles.
int mirror_objects(tgraphic_view& view, const tline& line, const tmirror_options& options = {});

struct tscale_options {
  tdrawing_object* object = nullptr;  // null = the construction
  double chord_tolerance = 0.005;     // of the chords that take the place of arcs when the factors differ
  bool copy = false;                  // of a path a new one, else of the elements in their object
  bool all_elements = false;
  bool keep_level = false;
  bool shown = false;
};
// About the origin of the drawing.
int scale_objects(tgraphic_view& view, double x_factor, double y_factor, const tscale_options& options = {});

}  // namespace kv
