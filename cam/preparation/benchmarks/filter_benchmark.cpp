// Segments through the element filter, a tenth of them twice: short strokes, a hatch, a star.
#include "cam/preparation/element_filter.hpp"
#include "drawing/tests/elements.hpp"

#include <benchmark/benchmark.h>
#include <random>

namespace kv {
namespace {

enum class tpattern { strokes, hatch, star };

void filter(benchmark::State& state, tpattern pattern) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> number(0, 1000);
  std::vector<telement> elements;
  for (int i = 0; i < state.range(0); ++i) {
    const tpoint at{number(random), number(random)};
    if (i % 10 == 9) elements.push_back(elements[random() % elements.size()]);
    else if (pattern == tpattern::strokes) elements.push_back(line(at, point_at(at, 5, number(random))));
    else if (pattern == tpattern::hatch) elements.push_back(line({at.x, 0}, {at.x + 1000, 1000}));
    else elements.push_back(line({}, at));
  }
  for (auto _ : state) {
    tgraphic_view view;
    view.construction().set_elements(elements);
    filter_elements(view, {.max_length = 0.001, .overlaps = true, .small = true});
  }
}
BENCHMARK_CAPTURE(filter, strokes, tpattern::strokes)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filter, hatch, tpattern::hatch)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filter, star, tpattern::star)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
