#include "platform/gui/application.hpp"
#include "shell/window/events.hpp"

#include <optional>

namespace kv {

namespace {
struct tautosave_timer {
  std::optional<ttimer> timer;
  int minutes = 0;  // since it was started, or was due
};

void count_minute(tmain_window& main) {
  int& minutes = main.state<tautosave_timer>().minutes;
  if (++minutes < main.autosave_minutes || main.autosave_minutes <= 0) return;
  minutes = 0;
  announce(main, tevent::autosave);
}
}  // namespace

void start_autosave_timer(tmain_window& main) {
  stop_autosave_timer(main);
  if (main.autosave_minutes > 0)
    main.state<tautosave_timer>().timer.emplace(std::chrono::minutes(1), [&main] { count_minute(main); });
}

void stop_autosave_timer(tmain_window& main) { main.state<tautosave_timer>() = {}; }

}  // namespace kv
