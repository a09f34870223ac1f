#pragma once
// A path becomes a machining, which sequences can take, when it gets its technology; its corners can then get dwells.
#include "cam/wire/chain.hpp"

namespace kv {

// Whether the wire would run in the part.
bool side_cuts_the_part(const tedm_pass_table& table, int closure);
// Whether the waste lies inside the contour: that of a pocket, or of a path that is threaded there.
bool is_cut_from_inside(const tdrawing_object& path);
// Whether the wire would cut through the wall, to the other side of a closed contour than it comes from.
bool side_cuts_through(const tedm_pass_table& table, int closure, bool from_inside);
// Whether only some passes have one, with a side chosen: the wire's centre runs on the contour in the others.
bool lacks_an_offset(const tedm_pass_table& table);

// Passes beyond the count stay as the path has them.
void apply_technology(tdrawing_object& path, const tedm_technology& technology);
// They leave their sequences, and lose the data of their elements.
void remove_technology(tdocument& document, const std::vector<tdrawing_object*>& machinings);

// Seconds, by the kind of corner and the pass. The kinds: internal between lines, internal at an arc, external between
// lines, external at an arc.
using tcorner_dwells = std::array<std::array<double, twire_pass::most_passes>, 4>;
// -1 where corners of a kind differ.
tcorner_dwells read_corner_dwells(const twire_chain& chain);
// Into the data object, for corners that turn by at least their angle. A negative dwell changes none.
void set_corner_dwells(const twire_chain& chain, const tcorner_dwells& dwells, double least_internal,
                       double least_external);

}  // namespace kv
