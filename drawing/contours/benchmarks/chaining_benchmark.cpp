// Contours from loose elements, shuffled as an import may leave them: closed ones of 20 elements, and one of all.
#include "drawing/contours/chaining.hpp"
#include "drawing/tests/elements.hpp"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <random>

namespace kv {
namespace {

std::vector<telement> circles_of_lines(int count, int sides) {
  std::vector<telement> elements;
  for (int i = 0; i < count; ++i) {
    const int contour = i / sides, side = i % sides;
    const double radius = sides;
    const tpoint centre{3 * radius * (contour % 100), 3 * radius * (contour / 100)};
    auto corner = [&](int k) { return point_at(centre, radius, 2 * pi * (k % sides) / sides); };
    elements.push_back(side % 2 ? line(corner(side), corner(side + 1)) : line(corner(side + 1), corner(side)));
    select_element(elements.back());
  }
  std::mt19937 random(1);
  std::ranges::shuffle(elements, random);
  return elements;
}

void chain(benchmark::State& state, int sides) {
  const int count = static_cast<int>(state.range(0));
  const std::vector<telement> elements = circles_of_lines(count, sides == 0 ? count : sides);
  for (auto _ : state) {
    tgraphic_view view;
    view.construction().set_elements(elements);
    benchmark::DoNotOptimize(chain_all_contours(view, {.merge = true}, {true, true}));
  }
}
void many_contours(benchmark::State& state) { chain(state, 20); }
void one_contour(benchmark::State& state) { chain(state, 0); }
BENCHMARK(many_contours)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(one_contour)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
