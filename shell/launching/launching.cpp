#include "shell/launching/launching.hpp"

#include "platform/base/faults.hpp"
#include "platform/base/peers.hpp"
#include "platform/base/process.hpp"
#include "platform/base/program.hpp"
#include "platform/gui/clipboard.hpp"

namespace kv {

std::optional<int> launch_program(tmain_window& main, std::string_view name, const std::optional<tpath>& argument) {
  std::vector<std::string> arguments;
  if (argument) arguments.push_back(argument->native());
  const std::optional<int> process = start_program(program_file(name), arguments);
  if (!process) main.show_error(fault::program_not_started);
  return process;
}

void send_text_to_editor(tmain_window& main, std::string_view text) {
  copy_to_clipboard(text);
  if (const auto editor = launch_program(main, editor_program)) hand_text(*editor, "TEditorKelvorane", text);
}

}  // namespace kv
