#pragma once
// The settings of the main window as a whole. They are loaded when it is made and saved when it ends.
#include "drawing/text/text_font.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// All of them, now; the work folders are saved by themselves.
void save_configuration(tmain_window&);
// Hands units and autosave of the environment block to the drawing and the window.
void apply_environment(tmain_window&);

// The fonts that the environment block names: main.state<tdrawing_fonts>(). One that can't be read has no letters.
struct tdrawing_fonts {
  explicit tdrawing_fonts(tmain_window&);
  ttext_font text, dimension;
};

}  // namespace kv
