// A 6 mm tool in pockets with rows of islands, the smallest of 200 x 150 mm, and in one whose wall is many short lines.
#include "cam/milling/pockets/tests/pockets.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

void clear(benchmark::State& state, const std::vector<tmoves>& walls, bool rings) {
  for (auto _ : state) {
    tpocket pocket(walls, pocket_parameters(rings, 6, 2.4, {6, 6}));
    if (pocket.make() != 0 || !pocket.job.warnings.empty()) state.SkipWithError("not cleared");
    state.counters["moves"] = static_cast<double>(pocket.job.path.size());
  }
}

void islands(benchmark::State& state, bool rings) {
  const int times = static_cast<int>(state.range(0));
  std::vector<tmoves> walls{box_contour(0, 0, 200 * times, 150 * times)};
  for (int i = 0; i < 30 * times * times; ++i) {
    const tpoint at{20 + 200.0 / 6 * (i % (6 * times)) - i % 7, 17 + 30.0 * (i / (6 * times)) - i % 4};
    walls.push_back(i % 2 ? round_contour(at, 4) : box_contour(at.x - 4, at.y - 3, at.x + 4, at.y + 3));
  }
  state.counters["islands"] = static_cast<double>(walls.size() - 1);
  clear(state, walls, rings);
}
BENCHMARK_CAPTURE(islands, rings, true)->Arg(1)->Arg(3)->Arg(9)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(islands, parallel, false)->Arg(1)->Arg(3)->Arg(9)->Unit(benchmark::kMillisecond);

void wavy_wall(benchmark::State& state, bool rings) {
  std::vector<tcorner> corners;
  for (int i = 0; i < state.range(0); ++i) {
    const double angle = 2 * pi * i / static_cast<double>(state.range(0));
    corners.push_back({point_at({}, 70 + 8 * std::sin(7 * angle), angle)});
  }
  clear(state, {outline(corners), round_contour({-20, 0}, 5)}, rings);
}
BENCHMARK_CAPTURE(wavy_wall, rings, true)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(wavy_wall, parallel, false)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
