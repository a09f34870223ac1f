// What runs for every pair of elements: time for one pair, among elements that lie anywhere (most far apart) and among
// elements on top of each other (most of them meet).
#include "common/geometry/crossings.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"

#include <benchmark/benchmark.h>
#include <random>
#include <vector>

namespace kv {
namespace {

constexpr std::size_t pairs = 4096;
constexpr std::int64_t anywhere = 200, close_together = 5;  // half the side of the square that the centres lie in

template <class Piece>
std::vector<Piece> pieces(std::int64_t spread, unsigned seed);

template <>
std::vector<tsegment> pieces(std::int64_t spread, unsigned seed) {
  std::mt19937 random(seed);
  std::uniform_real_distribution<double> place(-static_cast<double>(spread), static_cast<double>(spread)), way(-20, 20);
  std::vector<tsegment> result(pairs);
  for (tsegment& s : result) {
    const tpoint middle{place(random), place(random)}, half{way(random), way(random)};
    s = {middle - half, middle + half, direction_from(middle - half, middle + half)};
  }
  return result;
}

template <>
std::vector<tarc> pieces(std::int64_t spread, unsigned seed) {
  std::mt19937 random(seed);
  std::uniform_real_distribution<double> place(-static_cast<double>(spread), static_cast<double>(spread));
  std::uniform_real_distribution<double> turn(-pi, pi), size(5, 20);
  std::vector<tarc> result(pairs);
  for (tarc& a : result)
    a = {{place(random), place(random)}, turn(random), turn(random), random() % 2 ? size(random) : -size(random)};
  return result;
}

telement element_of(const tsegment& segment) { return segment_element(segment); }
telement element_of(const tarc& arc) { return arc_element(arc); }

template <class A, class B, class Operation>
void run(benchmark::State& state, const Operation& operation) {
  const std::vector<A> a = pieces<A>(state.range(0), 1);
  const std::vector<B> b = pieces<B>(state.range(0), 2);
  std::size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(operation(a[i % pairs], b[i % pairs]));
    ++i;
  }
}

const auto cross = [](const auto& a, const auto& b) {
  using A = std::decay_t<decltype(a)>;
  using B = std::decay_t<decltype(b)>;
  if constexpr (std::is_same_v<B, tsegment>) return segments_crossing(a, b);
  else if constexpr (std::is_same_v<A, tsegment>) return segment_arc_crossing(a, b, {});
  else return arcs_crossing(a, b, {});
};
const auto meet = [](const auto& a, const auto& b) {
  using A = std::decay_t<decltype(a)>;
  using B = std::decay_t<decltype(b)>;
  if constexpr (std::is_same_v<B, tsegment>) return segments_meeting(a, b);
  else if constexpr (std::is_same_v<A, tsegment>) return segment_arc_meeting(a, b);
  else return arcs_meeting(a, b);
};
const auto distance = [](const auto& a, const auto& b) { return closest_points(element_of(a), element_of(b)); };

template <class A, class B>
void crossing(benchmark::State& state) {
  run<A, B>(state, cross);
}
template <class A, class B>
void meeting(benchmark::State& state) {
  run<A, B>(state, meet);
}
template <class A, class B>
void least_distance(benchmark::State& state) {
  run<A, B>(state, distance);
}

void spreads(benchmark::internal::Benchmark* b) { b->Arg(anywhere)->Arg(close_together); }

BENCHMARK(crossing<tsegment, tsegment>)->Apply(spreads);
BENCHMARK(crossing<tsegment, tarc>)->Apply(spreads);
BENCHMARK(crossing<tarc, tarc>)->Apply(spreads);
BENCHMARK(meeting<tsegment, tsegment>)->Apply(spreads);
BENCHMARK(meeting<tsegment, tarc>)->Apply(spreads);
BENCHMARK(meeting<tarc, tarc>)->Apply(spreads);
BENCHMARK(least_distance<tsegment, tsegment>)->Apply(spreads);
BENCHMARK(least_distance<tsegment, tarc>)->Apply(spreads);
BENCHMARK(least_distance<tarc, tarc>)->Apply(spreads);

}  // namespace
}  // namespace kv
