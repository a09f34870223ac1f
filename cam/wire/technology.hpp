#pragma once
// A path becomes a machining, which sequences can take, when it gets its technology; its corners can then get dwells.
#include "cam/wire/chain.hpp"

namespace kv {

// On which the wire stays in the waste: inside a die, outside a punch. cp_sem for a contour that has no inside.
tipo_compen waste_side(int closure, bool die);
// Whether the wire would run in the part.
bool side_cuts_the_part(const tedm_pass_table& table, int closure);

// Passes beyond the count stay as the path has them.
void apply_technology(tdrawing_object& path, const tedm_technology& technology);
// It leaves its sequences, and loses the data of its elements.
void remove_technology(tdocument& document, tdrawing_object& machining);

// Seconds, by the kind of corner and the pass. The kinds: internal between lines, internal at an arc, external between
// lines, external at an arc.
using tcorner_dwells = std::array<std::array<double, twire_pass::most_passes>, 4>;
// -1 where corners of a kind differ.
tcorner_dwells read_corner_dwells(const twire_chain& chain);
// Into the data object, for corners that turn by at least their angle. A negative dwell changes none.
void set_corner_dwells(const twire_chain& chain, const tcorner_dwells& dwells, double least_internal,
                       double least_external);

}  // namespace kv
