// What the main window adds to every command and every move of the mouse, with 100,000 elements.
#include "drawing/screen/screen_window.hpp"
#include "platform/gui/application.hpp"
#include "platform/gui/remote.hpp"
#include "shell/benchmarks/shown_window.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/events.hpp"
#include "shell/window/menu_state.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

int pictures = 0;
const thook counts_pictures(tevent::painted, [](tmain_window&) { ++pictures; });

void start_to_first_picture(benchmark::State& state) {
  for (auto _ : state) shown_window(0, 0);
}
BENCHMARK(start_to_first_picture)->Unit(benchmark::kMillisecond)->Iterations(1);

void menu_update(benchmark::State& state) {
  const auto main = shown_window(100000, static_cast<int>(state.range()));
  for (auto _ : state) update_menu_state(*main);
}
BENCHMARK(menu_update)->Arg(0)->Arg(10000)->Unit(benchmark::kMillisecond)->Iterations(100);

void move_with_rubber_band(benchmark::State& state) {
  constexpr int zoom_to_window = 124;
  const auto main = shown_window(100000, 0);
  run_command(*main, zoom_to_window);
  send_mouse(main->window(), {.action = tmouse::taction::left_down, .at = {100, 100}, .left = true});
  pictures = 0;
  int step = 0;
  for (auto _ : state) {
    send_mouse(main->window(), {.at = {300 + ++step, 500}});
    post([] {});  // a round of the event loop, in which the window is painted
    come_to_rest();
  }
  state.counters["redraws"] = pictures;
}
BENCHMARK(move_with_rubber_band)->Unit(benchmark::kMillisecond)->Iterations(200);

}  // namespace
}  // namespace kv
