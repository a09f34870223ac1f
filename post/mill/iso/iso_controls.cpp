#include "post/mill/iso/iso_controls.hpp"

#include "common/text/format.hpp"

#include <algorithm>
#include <string>
#include <utility>

namespace kv {
namespace {

constexpr int level_choice = 119;

}  // namespace

tpost_controls options_with_high_speed(std::string_view lines, int check_box) {
  std::string group = std::string("group @options").append(lines);
  group += "  row\n    check " + int_to_str(check_box) + R"( "G05.1"
    combo 119 "R" width 3 entries "1" "2" "3" "4" "5" "6" "7" "8" "9" "10"
)";
  return {
      .description = std::move(group),
      .load = [](tdialog& dialog, const tregistry_key& key) { dialog.select(level_choice, key.read_int("Rx", 1) - 1); },
      .save = [](const tdialog& dialog, tregistry_key& key) { key.write_int("Rx", high_speed_level(dialog)); }};
}

int high_speed_level(const tdialog& dialog) { return std::max(dialog.selected(level_choice), 0) + 1; }

}  // namespace kv
