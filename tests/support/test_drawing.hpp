#pragma once
// A drawing for a script to open:
//
//   ttest_drawing part;
//   part.add(tt_traj, "Outline", {line({0, 0}, {10, 0})});
//   part.write(program.folder() / "part.kvr");
#include "drawing/file/drawing_file.hpp"
#include "drawing/tests/elements.hpp"

#include <gtest/gtest.h>

namespace kv {

struct ttest_drawing : tgraphic_view {
  // It opens with the first view of the main window.
  ttest_drawing() { view.window = {-200, 200, -150, 150}; }

  tdrawing_object& add(tipo_trajet type, std::string_view name, std::vector<telement> elements) {
    tdrawing_object& object = *create_object(name, type);
    object.set_elements(std::move(elements));
    return object;
  }
  tdrawing_object& add_machining(tmaq machine, std::string_view name, std::vector<telement> elements) {
    tdrawing_object& object = add(tt_usin, name, std::move(elements));
    object.parameters.put<tmaq>(0, machine);
    return object;
  }

  void write(const tpath& path) {
    EXPECT_EQ(write_drawing_file(*this, path), 0);
    file.close();
  }
};

}  // namespace kv
