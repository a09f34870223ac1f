// What the operator waits for while he constructs in a drawing of 100,000 elements, with the menus and the picture that
// follow each step.
#include "drawing/construction/values.hpp"
#include "drawing/display/graphics_device.hpp"
#include "platform/gui/application.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/menu_state.hpp"
#include "shell/window/mouse.hpp"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>

namespace kv {
namespace {

constexpr int segment = 2002, trim = 2021, cancel = 2028, free_snap = 2050, end_snap = 2051;

tmain_window* window = nullptr;

// Crosses, 10 mm apart.
void draw_crosses(tgraphics_device& drawing) {
  std::vector<telement> elements;
  for (int i = 0; i < 50000; ++i) {
    const tpoint at{10.0 * (i % 250) - 1250, 10.0 * (i / 250) - 1000};
    for (const tpoint& arm : {tpoint{4, 0}, tpoint{0, 4}})
      elements.push_back(construction_element(segment_element(segment_between(at - arm, at + arm))));
  }
  drawing.construction().set_elements(std::move(elements));
  drawing.redraw(true);
}

void click(const tpoint& point) {
  handle_mouse(*window,
               {.action = tmouse::taction::left_down, .at = window->drawing().world_to_screen_opt(point, false)});
}

void undo() {
  window->drawing().undo_last();
  update_menu_state(*window);
}

void start_segment() {
  run_command(*window, end_snap);
  run_command(*window, segment);
  click({3, 0});
}

void start_trim() {
  run_command(*window, free_snap);
  run_command(*window, trim);
  click({3, 0});
}

// Only the step is timed.
void measure(benchmark::State& state, void (*before)(), void (*step)()) {
  for (auto _ : state) {
    state.PauseTiming();
    run_command(*window, cancel);
    if (window->drawing().undo_available()) undo();
    before();
    state.ResumeTiming();
    step();
  }
}

BENCHMARK_CAPTURE(
    measure, pick_with_snap, [] { run_command(*window, end_snap), run_command(*window, segment); },
    [] {
      click({3, 0});
    })
    ->Iterations(20);
BENCHMARK_CAPTURE(measure, finished_segment, start_segment, [] { click({23, 10}); })->Iterations(20);
BENCHMARK_CAPTURE(measure, finished_trim, start_trim, [] { click({0, 3}); })->Iterations(20);
BENCHMARK_CAPTURE(
    measure, undo_of_segment,
    [] {
      start_segment(), click({23, 10});
    },
    undo)
    ->Iterations(20);

int run(int argc, char** argv) {
  tapplication application(argc, argv);
  tmain_window main(application, application.dialogs(), "");
  if (!main.usable()) return 1;
  window = &main;
  main.show();
  draw_crosses(main.drawing());
  benchmark::SetDefaultTimeUnit(benchmark::kMillisecond);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
  return 0;
}

}  // namespace
}  // namespace kv

int main(int argc, char** argv) {
  std::string settings = (std::filesystem::temp_directory_path() / "kelvorane-benchmark-XXXXXX").string();
  if (!mkdtemp(settings.data())) return 1;
  setenv("KELVORANE_SETTINGS", settings.c_str(), 1);
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  const int result = kv::run(argc, argv);
  std::filesystem::remove_all(settings);
  return result;
}
