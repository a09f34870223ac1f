#pragma once
// The sequence file of a wire-EDM sequence, as its post-processors and the simulation read it.
#include "cam/sequences/sequence_writer.hpp"
#include "drawing/document/document.hpp"

namespace kv {

// Beside the document's path. After an error there is no file; the result names the path that gave it, if one did.
tsequence_result write_edm_sequence(const tdocument& document, const tpath& document_path, const tsequence& sequence);

}  // namespace kv
