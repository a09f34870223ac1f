#pragma once
// What the editor remembers: read at its start, written at its end.
#include "companions/editor/text/names.hpp"
#include "platform/gui/text_view.hpp"

namespace kv {

struct teditor_settings {
  ttext_appearance look{.font = {.height = -13}, .text = 0x800000, .background = 0xFDFDCE};
  int charset = 0, pitch = 0;  // of the font; they are only kept
  bool tool_bar = true, status_bar = true, full_name = true;
  bool control_keys = false;
  trecent_names recent;

  int points() const;  // the size of the font
};

teditor_settings load_editor_settings();
void save_editor_settings(const teditor_settings&);

}  // namespace kv
