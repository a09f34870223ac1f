#pragma once
// The sequence file of a wire-EDM sequence, as its post-processors and the simulation read it.
#include "cam/sequences/sequence_writer.hpp"
#include "drawing/document/document.hpp"

namespace kv {

// The result names the path that gave an error, if one did.
tmade_sequence make_edm_sequence(const tdocument& document, const tsequence& sequence);

// Beside the document's path. After an error there is no file.
tsequence_result write_edm_sequence(const tdocument& document, const tpath& document_path, const tsequence& sequence);

}  // namespace kv
