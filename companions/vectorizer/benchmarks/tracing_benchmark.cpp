// A scan of 5000 x 7000 with a comb whose outline has about 100,000 pixels.
#include "companions/vectorizer/tracing/image_tools.hpp"
#include "companions/vectorizer/tracing/point_filter.hpp"
#include "companions/vectorizer/tracing/tracer.hpp"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>

namespace kv {
namespace {

tbitmap comb() {
  tbitmap image{5000, 7000, std::vector<std::uint32_t>(5000 * 7000, white_pixel)};
  for (int x = 100; x < 4816; ++x)
    for (int y = static_cast<int>(2000 + 1400 * std::clamp(1.1 * std::sin(x / 42.0), -1.0, 1.0)); y < 4000; ++y)
      image.pixels[y * 5000 + x] = 0;
  return image;
}
constexpr tscreen_point in_the_comb{2500, 3900};

void clean(benchmark::State& state) {
  tbitmap image = comb();
  for (auto _ : state) clean_image(image);
}
BENCHMARK(clean)->Unit(benchmark::kMillisecond);

void trace(benchmark::State& state) {
  const tbitmap image = comb();
  for (auto _ : state) state.counters["points"] = static_cast<double>(trace_outline(image, in_the_comb).size());
}
BENCHMARK(trace)->Unit(benchmark::kMillisecond);

void filter(benchmark::State& state) {
  const tpoint_list traced = trace_outline(comb(), in_the_comb);
  for (auto _ : state) state.counters["points"] = static_cast<double>(filter_points(traced, 8.86).size());
}
BENCHMARK(filter)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
