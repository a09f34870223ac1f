#include "shell/choosers/colour_box.hpp"

namespace kv {

void fill_colour_box(tdialog& dialog, const tui_texts& texts) {
  constexpr int standard_text = 33;
  constexpr const char* levels[] = {"00", "7F", "FF"};
  dialog.clear_entries(colour_box);
  dialog.add_entry(colour_box, ui_text(texts, standard_text));
  for (const char* blue : levels)
    for (const char* green : levels)
      for (const char* red : levels) dialog.add_entry(colour_box, std::string("#") + red + green + blue);
}

}  // namespace kv
