#pragma once
// What a written drawing gives.
#include "exchange/dwg/conversion.hpp"
#include "exchange/dwg/tests/drawing_writer.hpp"
#include "exchange/import/imported_elements.hpp"
#include "exchange/tests/drawings.hpp"

namespace kv::dwg_test {

inline tlayered_import imported(const tfile_writer& file, const tdwg_options& options = {}) {
  return convert_drawing(read_drawing(file.bytes()), options);
}

// The elements in words, and behind them the error if there is one.
inline std::string words_of(const tfile_writer& file, const tdwg_options& options = {}) {
  const tlayered_import found = imported(file, options);
  return in_words(found.elements) + (found.error != 0 ? " error " + int_to_str(found.error) : "");
}

}  // namespace kv::dwg_test
