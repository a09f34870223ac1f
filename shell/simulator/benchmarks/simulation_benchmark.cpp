// A 6 mm cutter on a plate of 200 x 150, in a turned view of 1600 x 1000 pixels. With "shown" the whole picture
// is read back after each tick, as the window does; that takes far longer than the cuts.
#include "common/text/format.hpp"
#include "devtools/jobs/job_text.hpp"
#include "shell/simulator/simulation.hpp"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <sys/resource.h>
#include <unistd.h>

namespace kv {
namespace {

// Zigzags of 5 mm to and fro, each time a little deeper.
std::string plate_job(int moves) {
  std::string job =
      "sequence machine=mill\nstock from=0,0,0 to=200,150,-20\nplanes tool_change=0,0,60 approach=30 distance=2\n"
      "tool number=1 diameter=6 corner_radius=1 own_heights=yes\n";
  auto place = [](int i) {
    const int row = i / 48, column = row % 2 == 0 ? i % 48 : 47 - i % 48;
    return int_to_str(6 + 4 * column) + "," + int_to_str(6 + 4 * (row % 34) + 3 * (i % 2));
  };
  for (int i = 0; i < moves; ++i)
    job +=
        "level_line feed=300 from=" + place(i) + " to=" + place(i + 1) + " z=" + int_to_str(-2 - i / 1632 * 2) + "\n";
  return job + "end\n";
}

void milling_in_a_turned_view(benchmark::State& state) {
  const tpath file((std::filesystem::temp_directory_path() / ("plate" + int_to_str(getpid()) + ".seq")).string());
  write_records(read_job(plate_job(static_cast<int>(state.range(0)))), file);
  tgraphics_device device;
  device.create_gl();
  device.scale.client_width = 1600;
  device.scale.client_height = 1000;
  device.set_view_rotation(-55, 0, -30);
  device.view.view_3d = true;
  device.set_view_window(-10, -80, 260, 85);
  tbitmap picture;
  for (auto _ : state) {
    tsimulation simulation(device, file, {.show_tool = true});
    simulation.set_step(20);
    for (simulation.start(); !simulation.player.at_end();) {
      simulation.player.tick();
      if (state.range(1) == 0) continue;
      simulation.show();
      device.surface()->read(picture);
    }
  }
  erase_file(file);
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  state.counters["peak_MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(milling_in_a_turned_view)
    ->ArgNames({"moves", "shown"})
    ->Args({10000, 0})
    ->Args({10000, 1})
    ->Unit(benchmark::kSecond)
    ->MeasureProcessCPUTime();

}  // namespace
}  // namespace kv
