#pragma once
// How the path that a generator has made comes into the drawing.
#include "cam/milling/milling_job.hpp"

#include <string_view>

namespace kv {

// Whether all numbers are such that a generator can count with them: those of a damaged drawing may not be, which is
// error 256.
bool are_sound(const tmilling_parameters& parameters, double top, double bottom);
bool are_sound(const tmoves& moves);

// A new machining with the moves, parameters and top of the job, in its colours, and its image at the bottom. The image
// shows the tool at both ends and, unless its type is tt_nula, the path once more. Null, and nothing is left behind,
// when the memory does not suffice.
tdrawing_object* create_path_object(tmilling_job& job, std::string_view name, tipo_trajet image_type);

}  // namespace kv
