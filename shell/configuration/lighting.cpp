// The light of the simulation, set while a small scene shows it in place of the drawing.
#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "common/dialogs/ui.hpp"
#include "common/text/format.hpp"
#include "drawing/screen/screen_window.hpp"
#include "shell/window/commands.hpp"

#include <array>
#include <cmath>

namespace kv {

namespace {

// Each has its percentage in the next control.
constexpr std::pair<int, float tlighting::*> share_bars[] = {
    {100, &tlighting::ambient}, {102, &tlighting::diffuse}, {104, &tlighting::specular}, {106, &tlighting::shininess}};
constexpr int about_x_bar = 110, about_y_bar = 111;
constexpr int half_turn = 180;
const tdialog_use lighting_use("CFGILUM", 606, {100, 101, 102, 103, 104, 105, 106, 107, about_x_bar, about_y_bar});

class tlighting_dialog : public thelped_dialog {
 public:
  explicit tlighting_dialog(tscreen_window& screen) : thelped_dialog(lighting_use.help_context), screen_(screen) {}

  void setup(tdialog& dialog) override {
    for (auto [bar, share] : share_bars) {
      dialog.set_position(bar, static_cast<int>(std::lround(std::clamp(screen_.lighting.*share, 0.0F, 1.0F) * 100)));
      show_percentage(dialog, bar);
    }
    for (int bar : {about_x_bar, about_y_bar}) dialog.set_position(bar, half_turn);
  }

 private:
  static void show_percentage(tdialog& dialog, int bar) {
    dialog.set_text(bar + 1, int_to_str(dialog.position(bar)) + "%");
  }

  void react(tdialog& dialog, int id, tnotice what) override {
    if (what != tnotice::scrolled) return;
    if (id == about_x_bar || id == about_y_bar) turn_light(id, dialog.position(id));
    for (auto [bar, share] : share_bars) {
      if (id != bar) continue;
      screen_.lighting.*share = static_cast<float>(dialog.position(bar)) / 100;
      show_percentage(dialog, bar);
    }
    screen_.repaint();
  }

  void turn_light(int bar, int degrees) {
    const auto angle = static_cast<float>((degrees - std::exchange(turned_[bar - about_x_bar], degrees)) * pi / 180);
    tvec3& direction = screen_.lighting.direction;
    direction = mat3_mul_vec(bar == about_x_bar ? mat3_rotation_x(angle) : mat3_rotation_y(angle), direction);
  }

  tscreen_window& screen_;
  std::array<int, 2> turned_{half_turn, half_turn};
};

void configure_lighting(tmain_window& main) {
  tscreen_window& screen = main.screen();
  const tlighting before = screen.lighting;
  const auto paint_mode = std::exchange(screen.paint_mode, tscreen_window::tpaint_mode::lighting_preview);
  screen.repaint();
  tlighting_dialog dialog(screen);
  if (main.ui().run_dialog(lighting_use.name, dialog) != button_ok) screen.lighting = before;
  screen.paint_mode = paint_mode;
  screen.repaint();
}

const tcommands lighting_command{{408, configure_lighting}};

}  // namespace

}  // namespace kv
