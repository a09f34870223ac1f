// Copies CNC programs to the folders that machines read: kelvo_copier [DRAWING.kvr]
#include "companions/copier/window/copier_window.hpp"
#include "platform/base/program.hpp"

int main(int argc, char** argv) {
  using namespace kv;
  return run_sequence_window(argc, argv, [](tui& ui) { return std::make_unique<tcopier_window>(ui, command_line()); });
}
