// Time from a file to elements in the construction, for ten times more and more of them.
#include "common/geometry/foundations.hpp"
#include "common/text/format.hpp"
#include "dgn/tests/design_files.hpp"
#include "exchange/cnc/cnc_reader.hpp"
#include "exchange/dgn/dgn_import.hpp"
#include "exchange/dwg/dwg_import.hpp"
#include "exchange/dwg/tests/drawing_writer.hpp"
#include "exchange/dxf/dxf_reader.hpp"
#include "exchange/dxf/dxf_writer.hpp"
#include "exchange/iges/iges_reader.hpp"
#include "exchange/iges/iges_writer.hpp"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <functional>
#include <unistd.h>

namespace kv {
namespace {

const tpath file((std::filesystem::temp_directory_path() / ("exchange-benchmark-" + int_to_str(getpid()))).string());

void draw_lines_and_arcs(tdocument& document, std::int64_t count) {
  for (int i = 0; i < count; ++i) {
    const tpoint at{i % 300 * 3.1, i / 300 * 3.1};
    document.construction().append_element(i % 2 == 0 ? segment_element(segment_between(at, at + tpoint{2, 1}))
                                                      : arc_element({at, 0.1, 2, 1.3}));
  }
}

void time_import(benchmark::State& state, const std::function<int(tgraphic_view&)>& import) {
  for (auto _ : state) {
    tgraphic_view view;
    if (import(view) != 0) state.SkipWithError("not read");
    view.zoom_all(false);
    state.counters["elements"] = view.construction().element_count();
  }
  erase_file(file);
}

tlayer_choice all_layers() {
  tlayer_choice all;
  all.fill(true);
  return all;
}

int import_all_layers(tgraphic_view& view) {
  return apply_layer_choice(view, import_dxf(view, file, {}), all_layers());
}

void dxf_lines_and_arcs(benchmark::State& state) {
  tdocument document;
  draw_lines_and_arcs(document, state.range(0));
  export_dxf(document, file, 8);
  time_import(state, import_all_layers);
}

// Of ten elements each.
void dxf_inserts(benchmark::State& state) {
  std::string text = "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nPART\n";
  for (int i = 1; i <= 5; ++i)
    text += "0\nLINE\n11\n" + int_to_str(i) + "\n0\nARC\n51\n90\n40\n" + int_to_str(i) + "\n";
  text += "0\nENDBLK\n";
  for (std::int64_t i = 0; i < state.range(0); ++i) text += "0\nINSERT\n2\nPART\n50\n30\n10\n" + int_to_str(i) + "\n";
  replace_whole_file(file, text + "0\nENDSEC\n");
  time_import(state, import_all_layers);
}

void dgn_lines_and_arcs(benchmark::State& state) {
  const dgn::tdesign_writer writer{.version = static_cast<int>(state.range(1))};
  dgn::tpieces pieces;
  for (int i = 0; i < state.range(0); ++i) {
    const dgn::tvector at{i % 300 * 3.1, i / 300 * 3.1};
    pieces.push_back(i % 2 == 0 ? writer.line_between(at, {at[0] + 2, at[1] + 1})[0]
                                : writer.arc_about(at, 1.3, 1.3, writer.turned(0), 6, 110)[0]);
  }
  replace_whole_file(file, writer.file(pieces));
  time_import(state, [](tgraphic_view& view) { return apply_layer_choice(view, import_dgn(file, {}), all_layers()); });
}

// The second argument is the file's version.
void dwg_lines_and_arcs(benchmark::State& state) {
  dwg_test::tdrawing_writer drawing(static_cast<dwg::tversion>(state.range(1)));
  for (int i = 0; i < state.range(0); ++i) {
    const tpoint3 at{i % 300 * 3.1, i / 300 * 3.1};
    if (i % 2 == 0) drawing.line(at, {at.x + 2, at.y + 1});
    else drawing.arc(at, 1.3, 0.1, 2);
  }
  replace_whole_file(file, drawing.bytes());
  time_import(state,
              [](tgraphic_view& view) { return apply_layer_choice(view, import_dwg(view, file, {}), all_layers()); });
}

void iges_lines_and_arcs(benchmark::State& state) {
  tdocument document;
  draw_lines_and_arcs(document, state.range(0));
  export_iges(document, file, "", current_time());
  time_import(state, [](tgraphic_view& view) { return import_iges(view, file, {}); });
}

void cnc_blocks(benchmark::State& state) {
  std::string text = "G91\n";
  for (std::int64_t i = 0; i < state.range(0); ++i)
    text += "N" + int_to_str(i) + (i % 2 == 0 ? " G1 X1.250 Y-2.500 F200\n" : " G3 X-1.000 Y2.500 R4.000\n");
  replace_whole_file(file, text);
  time_import(state, [](tgraphic_view& view) { return import_agie(view, file, 10, false).error; });
}

BENCHMARK(dxf_lines_and_arcs)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(dxf_inserts)->Arg(200)->Arg(2000)->Arg(20'000)->Unit(benchmark::kMillisecond);
BENCHMARK(dgn_lines_and_arcs)->ArgsProduct({{1000, 10'000, 100'000}, {7, 8}})->Unit(benchmark::kMillisecond);
BENCHMARK(dwg_lines_and_arcs)
    ->ArgsProduct({{1000, 10'000, 100'000}, {2000, 2007, 2018}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(iges_lines_and_arcs)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(cnc_blocks)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
