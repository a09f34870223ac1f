// How many pixels of the screen make a millimetre: the operator measures two lines with a rule.
#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "common/dialogs/ui.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "drawing/screen/screen_window.hpp"
#include "shell/settings/configuration.hpp"
#include "shell/window/commands.hpp"

#include <cmath>

namespace kv {

namespace {

constexpr int width_edit = 100, height_edit = 101, lines_area = 110;
const tdialog_use proportion_use("CFGPROPORCAO", 604, {width_edit, height_edit, lines_area});

// In the pixels of a plain display.
constexpr float line_width = 360, line_height = 240;

class tproportion_dialog : public thelped_dialog {
 public:
  explicit tproportion_dialog(tscreen_window& screen) : thelped_dialog(proportion_use.help_context), screen_(screen) {}

  void setup(tdialog& dialog) override {
    dialog.set_text(width_edit, real_to_str(line_width / screen_.pixels_per_mm_x, 0));
    dialog.set_text(height_edit, real_to_str(line_height / screen_.pixels_per_mm_y, 0));
  }

  void draw(tdialog&, int, tcanvas& canvas) override {
    const double scale = screen_.area().display_scale();
    auto pixels = [&](double plain) { return static_cast<int>(std::lround(plain * scale)); };
    const int x = canvas.size().width / 2, y = canvas.size().height / 2;
    const int across = pixels(line_width / 2), up = pixels(line_height / 2), tick = pixels(8);
    canvas.fill({0, 0, canvas.size().width, canvas.size().height}, make_colour(255, 255, 255));
    canvas.set_pen({.width = pixels(1)});
    canvas.line({x - across, y}, {x + across, y});
    canvas.line({x, y - up}, {x, y + up});
    for (int side : {-1, 1}) {
      canvas.line({x + side * across, y - tick}, {x + side * across, y + tick});
      canvas.line({x - tick, y + side * up}, {x + tick, y + side * up});
    }
  }

  bool can_close(tdialog& dialog) override {
    const int width = text_to_int(dialog.text(width_edit)).value_or(0);
    const int height = text_to_int(dialog.text(height_edit)).value_or(0);
    if (width <= 0 || height <= 0) return true;
    screen_.pixels_per_mm_x = line_width / static_cast<float>(width);
    screen_.pixels_per_mm_y = line_height / static_cast<float>(height);
    return true;
  }

 private:
  tscreen_window& screen_;
};

void configure_proportion(tmain_window& main) {
  tproportion_dialog dialog(main.screen());
  if (main.ui().run_dialog(proportion_use.name, dialog) != button_ok) return;
  save_configuration(main);
  main.drawing().invalidate_view();
}

const tcommands proportion_command{{405, configure_proportion}};

}  // namespace

}  // namespace kv
