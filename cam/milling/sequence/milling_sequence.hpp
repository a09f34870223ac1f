#pragma once
// A milling sequence becomes the file that the simulation and the post-processors read.
#include "cam/sequences/sequence_writer.hpp"
#include "drawing/document/document.hpp"

namespace kv {

// Errors:
//   341, 344, 345  a machining before the tool change point, the planes, the safety distance
//   450, 451       the tool change point is not above the planes; a machining reaches them
//   452, 457       a tool number with two shapes, or with two compensation values
//   390, 448       an origin that is not the first item; a repetition inside another
//   256, 265       a tool number or a count of repetitions out of range; a machining that is gone
tmade_sequence make_milling_sequence(const tdocument& drawing, const tsequence& sequence);

// The sequence at a position of the drawing's list, from 1. After an error there is no file.
tsequence_result write_milling_sequence(const tdocument& drawing, const tpath& document_path, int position);

}  // namespace kv
