// Time for one curve through points on a closed outline, from 10 points to a digitised contour, and how many segments
// and arcs come out.
#include "common/geometry/foundations.hpp"
#include "drawing/curves/approximation.hpp"

#include <benchmark/benchmark.h>
#include <cmath>
#include <vector>

namespace kv {
namespace {

std::vector<tpoint3> outline(std::int64_t count) {
  std::vector<tpoint3> points;
  for (std::int64_t i = 0; i <= count; ++i) {
    const double angle = 2 * pi * static_cast<double>(i) / static_cast<double>(count);
    const double radius = 50 + 8 * std::cos(2 * angle) + 5 * std::cos(3 * angle);
    points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
  }
  return points;
}

void fit_points(benchmark::State& state) {
  const std::vector<tpoint3> points = outline(state.range(0));
  for (auto _ : state) benchmark::DoNotOptimize(spline_init_fit(points));
}

void approximate(benchmark::State& state, bool together) {
  const auto curve = spline_init_fit(outline(state.range(0)));
  const tapproximation settings{
      .max_error = 0.01, .angle_tolerance = deg_to_rad(0.2), .grouping = together, .merging = together};
  int elements = 0;
  for (auto _ : state) elements = spline_approximate(*curve, settings)->element_count();
  state.counters["elements"] = elements;
}
void approximate_piece_by_piece(benchmark::State& state) { approximate(state, false); }
void approximate_together(benchmark::State& state) { approximate(state, true); }

void sizes(benchmark::internal::Benchmark* b) {
  b->Arg(10)->Arg(100)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK(fit_points)->Apply(sizes);
BENCHMARK(approximate_piece_by_piece)->Apply(sizes);
BENCHMARK(approximate_together)->Apply(sizes);

}  // namespace
}  // namespace kv
