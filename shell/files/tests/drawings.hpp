#pragma once
// Small drawing files for scripts to open.
#include "common/sequences/sequence_list.hpp"
#include "drawing/file/drawing_file.hpp"
#include "drawing/tests/elements.hpp"

#include <gtest/gtest.h>

namespace kv {

// One line from the origin to (x, 0).
inline void write_line_drawing(const tpath& file, double x = 10, std::string_view description = "") {
  tdocument document;
  document.construction().append_element(line({0, 0}, {x, 0}));
  document.set_description(description);
  ASSERT_EQ(write_drawing_file(document, file), 0);
}

}  // namespace kv
