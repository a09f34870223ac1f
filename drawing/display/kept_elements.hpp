#pragma once
// The lines of an object's elements, ready for OpenGL. They are kept until the object changes or the zoom asks for more
// chords than they have.
#include "drawing/display/opengl_lines.hpp"
#include "drawing/display/seen.hpp"

#include <cstddef>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace kv {

struct telement_look {
  topengl_look line;
  tcolour colour = 0;
};
using tlook_of = std::function<telement_look(const telement&)>;

// What the lines depend on besides the elements.
struct tdetail {
  double pixels_per_unit = 1;  // for which turns look round
  bool view_3d = false;
};

class tkept_elements {
 public:
  void draw(std::span<const telement>, double z, const tlook_of&, const tdetail&, topengl_lines&);

 private:
  struct trun {
    topengl_look look;
    bool strip = false;
    std::size_t first = 0, end = 0;
    // In place of vertices: what the operator sees of it is made anew for each picture.
    std::optional<tstroke> large_turn;
    tcolour colour = 0;
  };
  struct tmark {
    tstroke stroke;
    topengl_look look;
    tcolour colour = 0;
  };
  // Some neighbouring elements: what the operator doesn't see is neither made nor sent.
  struct tpart {
    tspace_box box;
    double mark_reach = 0;  // beyond the box, in screen millimetres
    bool measured = false, has_turns = false;
    double made_for = 0;  // pixels a unit, 0 = not yet
    std::vector<tvertex> vertices;
    std::vector<trun> runs;
    std::vector<tmark> marks;
  };
  static void measure(tpart&, std::span<const telement>, double z, bool view_3d);
  static void make(tpart&, std::span<const telement>, double z, const tlook_of&, const tdetail&);
  static void draw_large_turn(const trun&, double pixels_per_unit, topengl_lines&);
  static void draw_mark(const tmark&, topengl_lines&);

  std::vector<tpart> parts_;
};

}  // namespace kv
