#pragma once
// Drawings with layers come in two steps. The reader leaves the document alone and answers what it found; after the
// operator has chosen among the layers, their elements enter it.
#include "drawing/document/document.hpp"

#include <array>
#include <cstddef>
#include <string>
#include <vector>

namespace kv {

inline constexpr std::size_t imported_layer_count = 1025;

struct tlayered_import {
  // The names by layer number, as the operator sees them; empty where there is no layer.
  std::vector<std::string> layers = std::vector<std::string>(imported_layer_count);
  std::vector<telement> elements;  // each with its layer number
  int error = 0;                   // what was read before it is there
};

// By layer number: whether its elements are kept.
using tlayer_choice = std::array<bool, imported_layer_count>;

// Appends the elements of the chosen layers to the construction. Answers the reader's error,
// or 8.
int apply_layer_choice(tdocument& document, tlayered_import found, const tlayer_choice& choice);

}  // namespace kv
