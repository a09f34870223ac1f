// The nearest elements of two contours, one inside the other.
#include "drawing/contours/distance.hpp"
#include "drawing/tests/elements.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

void fill_ring(tdrawing_object& object, int sides, double radius) {
  for (int i = 0; i < sides; ++i)
    object.append_element(
        line(point_at({0, 0}, radius, 2 * pi * i / sides), point_at({0, 0}, radius, 2 * pi * (i + 1) / sides)));
}

void nearest_pair(benchmark::State& state) {
  const int sides = static_cast<int>(state.range(0));
  tdrawing_object outer, inner;
  fill_ring(outer, sides, 100);
  fill_ring(inner, sides, 95);
  for (auto _ : state) benchmark::DoNotOptimize(nearest_element_pair(outer, inner, 6));
}
BENCHMARK(nearest_pair)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
