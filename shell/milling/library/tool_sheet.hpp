#pragma once
// The fields of the library's dialog, which mean something else for each kind of tool.
#include "cam/tools/mill_tool.hpp"
#include "common/dialogs/fields.hpp"

#include <array>

namespace kv {

inline constexpr int first_tool_field = 120, diameter_field = 122, speed_field = 130, last_cutting_field = 136;
// The calculator of a field has the field's number and this.
inline constexpr int calculator_distance = 50;

// A tool as its fields hold it: feeds not yet rounded, the pitch without its sign.
struct ttool_sheet {
  explicit ttool_sheet(const tmill_tool& = {});
  tmill_tool tool() const;

  tfields fields();
  // Shows those of its kind with their captions and units, and hides the others.
  void lay_out(tdialog&, const tui_texts&, const tdisplay_units&);

  tmill_tool_data data;
  tcutting_data cutting;
  std::array<double, 5> feeds{};  // of the fields from 131 on
};

}  // namespace kv
