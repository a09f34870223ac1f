#include "shell/window/main_window.hpp"

#include "common/dialogs/ui.hpp"
#include "drawing/screen/screen_window.hpp"
#include "platform/gui/application.hpp"
#include "shell/faults.hpp"
#include "shell/window/bars.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/dispatch.hpp"
#include "shell/window/events.hpp"
#include "shell/window/mouse.hpp"
#include "shell/window/open_service.hpp"
#include "shell/window/status.hpp"

#include <algorithm>
#include <optional>
#include <vector>

namespace kv {

namespace {

int graphics_error(topengl_surface::tfailure failure) {
  using enum topengl_surface::tfailure;
  return failure == none ? 0 : failure == no_context ? fault::no_opengl : fault::picture_failed;
}

// About the origin, one millimetre on the screen for one in the drawing.
void set_first_view(tgraphics_device& drawing, tscreen_window& screen) {
  const auto display_scale = static_cast<float>(screen.area().display_scale());
  drawing.scale.pixels_per_mm_x = screen.pixels_per_mm_x * display_scale;
  drawing.scale.pixels_per_mm_y = screen.pixels_per_mm_y * display_scale;
  drawing.scale.client_width = static_cast<std::uint16_t>(screen.drawing_area().width);
  drawing.scale.client_height = static_cast<std::uint16_t>(screen.drawing_area().height);
  drawing.real_size_window();
  drawing.save_previous_window();
  drawing.setup_view_projection();
}
}  // namespace

class tmain_window::tparts : private twindow_program {
 public:
  tparts(tmain_window& main, tapplication& own_application, tdialog_runner& runner, std::string_view window_class)
      : application(own_application),
        ui(runner, read_language()),
        window(make_window({.window_class = std::string(window_class), .caption = "Kelvorane", .icon = "kelvorane"},
                           *this)),
        main_(main) {
    ui.set_owner(window.get());
  }
  ~tparts() override {
    while (!states.empty()) states.pop_back();  // a later one may need an earlier one
  }

  tapplication& application;
  tui ui;
  tgraphics_device drawing;
  std::unique_ptr<twindow> window;
  std::optional<tscreen_window> screen;
  using tstate = std::pair<std::type_index, std::shared_ptr<void>>;
  std::vector<tstate> states;
  bool usable = false;

 private:
  std::intptr_t command(int id, std::intptr_t parameter) override {
    run_command(main_, {.id = id, .parameter = parameter});
    return 0;
  }

  bool can_close() override {
    if (modal_dialog_open()) return false;
    if (!drawing.any_modified()) return true;
    window->bring_to_front();
    if (const tactivity activity(main_); agrees_to_close(main_)) return true;
    handler_done(main_);
    return false;
  }

  std::string unsaved() override {
    constexpr int unsaved_changes = 955;
    return drawing.any_modified() ? ui_text(ui.texts, unsaved_changes) : "";
  }

  void closed() override {
    stop_autosave_timer(main_);
    interrupt_commands(main_);
    announce(main_, tevent::closing);
  }

  void open_file(const tpath& file) override { serve_file(main_, file); }

  void child_destroyed(twindow&) override {
    if (screen) screen->focus();
  }

  tmain_window& main_;
};

tmain_window::tmain_window(tapplication& application, tdialog_runner& runner, std::string_view window_class)
    : parts_(std::make_unique<tparts>(*this, application, runner, window_class)) {
  // The drawing area gets the room that the bars leave.
  state<tmain_bars>();
  state<tmain_status>();
  const int error = graphics_error(drawing().create_gl());
  parts_->usable = error == 0;
  parts_->screen.emplace(window(), drawing());
  screen().set_cursor_shape(running_mode(*this).cursor);
  screen().on_mouse = [this](const tmouse& mouse) { handle_mouse(*this, mouse); };
  screen().on_painted = [this] {
    draw_rubber_band(*this);
    announce(*this, tevent::painted);
  };
  take_keys(window(), [this](twindow_key key) {
    handle_key(*this, key == twindow_key::enter ? tanswer_key::enter : tanswer_key::escape);
  });

  apply_language(*this, ui().language());
  window().centre(0.9);
  announce(*this, tevent::load_settings);
  start_autosave_timer(*this);
  show_error(error);
}

tmain_window::~tmain_window() { announce(*this, tevent::save_settings); }

void tmain_window::show() {
  window().show();
  screen().focus();
  set_first_view(drawing(), screen());
  show_view_scale(*this);
  {
    const tactivity activity(*this);
    announce(*this, tevent::started);
  }
  handler_done(*this);
}

bool tmain_window::usable() const { return parts_->usable; }
tgraphics_device& tmain_window::drawing() { return parts_->drawing; }
tscreen_window& tmain_window::screen() { return *parts_->screen; }
twindow& tmain_window::window() { return *parts_->window; }
tui& tmain_window::ui() { return parts_->ui; }
tapplication& tmain_window::application() { return parts_->application; }
void tmain_window::show_error(int number) { ui().errors.show_error(number); }

void tmain_window::show_warning(int number) { ui().errors.show_warning(number); }

tdisplay_units tmain_window::units() {
  const tunits& set = drawing().units;
  return {.length = set.linear_unit_factor(),
          .angle = set.angular_unit_factor(),
          .speed = set.speed_unit_factor(),
          .length_decimals = set.decimals_of_length(),
          .angle_decimals = set.decimals_of_angle(),
          .speed_decimals = set.decimals_of_speed(),
          .origin = user_origin(drawing().view),
          .names = {set.linear_unit_name(), set.angular_unit_name(), set.feed_unit_name(), set.linear_unit_name_2(),
                    set.linear_unit_name_3(), set.speed_unit_name()}};
}

void* tmain_window::find_state(std::type_index type) const {
  const auto found = std::ranges::find(parts_->states, type, &tparts::tstate::first);
  return found == parts_->states.end() ? nullptr : found->second.get();
}

void tmain_window::keep_state(std::type_index type, std::shared_ptr<void> state) {
  parts_->states.emplace_back(type, std::move(state));
}

}  // namespace kv
