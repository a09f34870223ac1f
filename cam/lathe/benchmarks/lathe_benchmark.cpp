// A wavy shaft of 5,000 lines, roughed in 100 levels and finished.
#include "cam/lathe/tests/turnings.hpp"

#include <benchmark/benchmark.h>

namespace kv::lathe_test {
namespace {

void turn(benchmark::State& state, tusin_tor kind) {
  std::vector<tcorner> corners;
  for (int i = 0; i <= 5000; ++i) corners.push_back({{-0.1 * i, 10 + 0.01 * i + 6 * std::sin(i / 100.0)}});
  const tlathe_tool_data tool = insert_tool();
  const tedge_angles edges = lathe_tool_edge_limits(tool);
  tlathe_params p = operation(kind, tool);
  p.limit = {1, 70}, p.roughing_depth = 0.6f, p.face_allowance = 0.2f, p.radial_allowance = 0.4f;
  p.side = cp_esq, p.compensated_path = p.with_allowance = true;
  tdocument drawing;
  const tdrawing_object& part = work_contour(drawing, profile(corners));
  for (auto _ : state) {
    const tlathe_result made =
        kind == ut_desb ? lathe_roughing(drawing, p, "", edges, part) : lathe_finishing(drawing, p, "", edges, part);
    if (!made.object) return state.SkipWithError("not turned");
    state.counters["moves"] = made.object->element_count();
    drawing.delete_object(*made.object);
  }
}
BENCHMARK_CAPTURE(turn, roughing, ut_desb)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(turn, finishing, ut_acab)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv::lathe_test
