// What the operator waits for while he constructs among 100,000 elements, with the menus and the picture that follow.
#include "drawing/display/graphics_device.hpp"
#include "platform/gui/application.hpp"
#include "platform/gui/remote.hpp"
#include "shell/benchmarks/shown_window.hpp"
#include "shell/window/commands.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

constexpr int take_back = 250, segment = 2002, trim = 2021, cancel = 2028, end_snap = 2051, free_snap = 2050;
constexpr int clear_selection = 151, inside_window = 153;

void click(tmain_window& main, const tpoint& point) {
  const tscreen_point at = main.drawing().world_to_screen_opt(point, false);
  send_mouse(main.window(), {.action = tmouse::taction::left_down, .at = at, .left = true});
}

void undo(tmain_window& main) { run_command(main, take_back); }

void open_segment(tmain_window& main) {
  run_command(main, end_snap);
  run_command(main, segment);
}
void first_point(tmain_window& main) { click(main, {0, 0}); }
void second_point(tmain_window& main) { click(main, {30, 10}); }

void open_trim(tmain_window& main) {
  run_command(main, free_snap);
  run_command(main, trim);
}
void pick_long_segment(tmain_window& main) { click(main, {2, 2 / 3.0}); }
void pick_cutter(tmain_window& main) { click(main, {10, 3}); }

void open_window(tmain_window& main) {
  run_command(main, clear_selection);
  run_command(main, inside_window);
  click(main, {-190, -120});
}
void close_window(tmain_window& main) { click(main, {190, 120}); }

// Only the last step is timed.
void construction(benchmark::State& state, std::vector<void (*)(tmain_window&)> steps) {
  const auto main = shown_window(100000, 0);
  for (auto _ : state) {
    state.PauseTiming();
    run_command(*main, cancel);
    while (main->drawing().undo_available()) undo(*main);
    for (const auto step : std::span(steps).first(steps.size() - 1)) step(*main);
    come_to_rest();
    state.ResumeTiming();
    steps.back()(*main);
    post([] {});  // a round of the event loop, in which the window is painted
    come_to_rest();
  }
  state.counters["added"] = main->drawing().construction().element_count() - 100000;
  state.counters["undoable"] = main->drawing().undo_available();
}

void twenty_times(benchmark::internal::Benchmark* run) { run->Unit(benchmark::kMillisecond)->Iterations(20); }

BENCHMARK_CAPTURE(construction, pick_with_snap, {open_segment, first_point})->Apply(twenty_times);
BENCHMARK_CAPTURE(construction, finished_segment, {open_segment, first_point, second_point})->Apply(twenty_times);
BENCHMARK_CAPTURE(construction, selection_by_window, {open_window, close_window})->Apply(twenty_times);
BENCHMARK_CAPTURE(construction, undo, {open_segment, first_point, second_point, undo})->Apply(twenty_times);
BENCHMARK_CAPTURE(construction, finished_trim,
                  {open_segment, first_point, second_point, open_trim, pick_long_segment, pick_cutter})
    ->Apply(twenty_times);

}  // namespace
}  // namespace kv
