#include "exchange/import/layers.hpp"

#include "exchange/import/imported_elements.hpp"

#include <utility>

namespace kv {

int apply_layer_choice(tdocument& document, tlayered_import found, const tlayer_choice& choice) {
  std::erase_if(found.elements, [&](const telement& element) {
    const std::size_t layer = element_layer(element);
    return layer >= choice.size() || !choice[layer];
  });
  return first_error(found.error, append_to_construction(document, std::move(found.elements)));
}

}  // namespace kv
