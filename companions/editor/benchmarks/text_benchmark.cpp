// A program of 200,000 lines.
#include "companions/editor/text/search.hpp"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

std::string long_program() {
  std::string text;
  for (int i = 0; i < 100'000; ++i) text += "G1 X" + std::to_string(i) + ".5 Y-12.25 F300\r\nG3 X1. Y2. I0.5 J0.\r\n";
  return text + "M30\r\n";
}

template <class Work>
void with_long_program(benchmark::State& state, Work work) {
  const std::string program = long_program();
  tedited_text text;
  for (auto _ : state) {
    text.load(program);
    work(text);
  }
}
BENCHMARK_CAPTURE(with_long_program, open, [](tedited_text&) {});
BENCHMARK_CAPTURE(with_long_program, open_and_type, [](tedited_text& text) { text.type("%", false); });
BENCHMARK_CAPTURE(with_long_program, open_and_find_the_end, [](tedited_text& text) { find_next(text, {"m30"}); });
BENCHMARK_CAPTURE(with_long_program, open_and_replace,
                  [](tedited_text& text) { replace_all(text, {"F300"}, "F2500"); });

}  // namespace
}  // namespace kv
