// Prints CNC programs and their reports: kelvo_lister [DRAWING.kvr]
#include "companions/lister/window/lister_window.hpp"
#include "platform/base/program.hpp"

int main(int argc, char** argv) {
  using namespace kv;
  return run_sequence_window(argc, argv, [](tui& ui) { return std::make_unique<tlister_window>(ui, command_line()); });
}
