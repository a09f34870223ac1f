#pragma once
// A DGN design file, V7 or V8, as far as it is geometry. Lengths are in the file's storage units and count from its
// global origin; angles are radians. What is deleted or invisible is not here.
#include "platform/files/path.hpp"

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace kv::dgn {

// The numbers that the format gives its elements; there are more.
enum ttype : int {
  cell = 2,
  line = 3,
  line_string = 4,
  shape = 6,
  text_block = 7,
  curve = 11,
  chain = 12,
  closed_chain = 14,
  ellipse = 15,
  arc = 16,
  surface = 18,
  solid = 19,
  spline_poles = 21,
  spline_surface = 24,
  spline_knots = 26,
  spline = 27,
  spline_weights = 28,
  cell_definition = 34,
  placed_cell = 35,
};

using tvector = std::array<double, 3>;  // z is 0 in 2D
// Of a line, line string or shape; of a curve, those through which it runs.
using tpoints = std::vector<tvector>;

// The points centre + first cos t + second sin t, for t from the start through the sweep. An ellipse sweeps a turn.
struct tellipse {
  double start = 0, sweep = 0, primary = 0, secondary = 0;
  double rotation = 0;                           // in 2D
  std::array<double, 4> quaternion{1, 0, 0, 0};  // w, x, y, z; in 2D it says the same as the rotation
  tvector centre{};

  // Those of the first and the second axis, of length 1.
  std::array<tvector, 2> directions() const;
};

// Always open: a closed one goes on over its first poles again.
struct tspline {
  static constexpr std::uint32_t order_bits = 0x1F, rational = 0x80, closed = 0x100, all_knots = 0x8000000;

  std::uint32_t flags = 0;  // as V8 has them
  tpoints poles;
  std::vector<double> knots;    // all of them; none when they are evenly spaced between the first pole and the last
  std::vector<double> weights;  // one for each pole, or none

  int order() const { return static_cast<int>(flags & order_bits) + 2; }
};

// A definition, or a cell that is placed and names one. A point p of the definition lands at
// origin + matrix × (p - origin of the definition).
struct tshared_cell {
  std::string name;
  std::array<tvector, 3> matrix{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};  // rows; only that of a placed cell counts
  tvector origin{};
};

struct tdesign_element {
  int type = 0;
  std::uint32_t level = 0;
  bool graphic = false, three_d = false;
  std::size_t components = 0;  // so many elements behind a header are its own, those of nested headers too
  std::variant<std::monostate, tpoints, tellipse, tspline, tshared_cell> data;
};

struct tlevel {
  std::uint32_t number = 0;
  std::string name;
};

struct tdesign {
  int version = 0;  // 7 or 8
  // Storage units in a master unit, for each model; 0 where that can't be read, none when the file is no design. The
  // first is the model that is read: the default one or, when that shows nothing, the first that does.
  std::vector<double> scales;
  std::vector<tlevel> levels;             // none in V7
  std::vector<tdesign_element> elements;  // of the first model, and the definitions of shared cells
  int error = 0;                          // the first; all that could be read is there
};

// Errors: the file's; 100 when it is no design or damaged; 480 for another version, a password, and elements that
// can't be brought to agree with the box that is stored for them; 458 when the library can't start; 8.
tdesign read_design(const tpath& path);
tdesign design_of(std::string_view bytes);

// Whether what the reader rests on works.
bool can_start();

}  // namespace kv::dgn
