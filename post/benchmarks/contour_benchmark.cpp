// A plain contour of a million lines.
#include "common/records/shared.hpp"
#include "devtools/jobs/job_text.hpp"
#include "platform/dialogs/plain_dialog.hpp"
#include "post/window/dialog_job.hpp"

#include <benchmark/benchmark.h>
#include <cmath>
#include <filesystem>

namespace kv {
namespace {

constexpr int lines = 1'000'000;

tpath write_contour() {
  std::vector<telement> records = read_job(R"(
sequence text="contour"
planes tool_change=150,100,120 approach=50 distance=2 retract=10
levels bottom=-1
tool number=1 speed=1000 step=1 plunge_feed=60
)");
  tpoint from{500, 0};
  for (int i = 1; i <= lines; ++i) {
    double angle = i * 1e-4;
    tpoint to{(500 + i * 1e-4) * std::cos(angle), (500 + i * 1e-4) * std::sin(angle)};
    telement line = segment_element({from, to, 0});
    set_element_compensation(line, cp_sem);
    set_element_feed(line, 300);
    records.push_back(line);
    from = to;
  }
  records.push_back(toperation_end().record());
  tpath document((std::filesystem::temp_directory_path() / "kelvorane-benchmark.kvr").string());
  write_job(records, document, 1);
  return document;
}

void plain_contour(benchmark::State& state) {
  static const tpath document = write_contour();
  std::string name = "post_mill_";
  append_integer(name, state.range(0), 2);
  if (!find_post_machine(name)) return state.SkipWithError("no such machine");
  const tpost_machine& machine = *find_post_machine(name);
  tdialog_program program;
  auto dialog = make_plain_dialog(machine.dialog(portugues), program);
  load_controls(machine, *dialog, post_settings("never saved", false), {});
  tui_texts texts;
  for (auto _ : state) {
    tpost_job job = make_job(machine, *dialog, texts, document, 1);
    if (run_post(machine, job).number != 0) state.SkipWithError("the run failed");
  }
  state.SetItemsProcessed(state.iterations() * lines);
}

// Every mill, by its number.
BENCHMARK(plain_contour)->DenseRange(1, 40)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
