#include "drawing/gears/gears.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

void largest_gear(benchmark::State& state) {
  for (auto _ : state) {
    tgraphic_view view;
    make_gear(view, {.module = 10, .teeth = 1000, .max_error = 0.0001});
    state.counters["elements"] = view.object_at(2)->element_count();
  }
}
BENCHMARK(largest_gear)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
