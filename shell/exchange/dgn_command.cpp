// DGN from the File menu.
#include "exchange/dgn/dgn_import.hpp"
#include "shell/exchange/import_frame.hpp"
#include "shell/window/commands.hpp"

namespace kv {

namespace {

constexpr int import_title = 714;

void import_dgn_file(tmain_window& main, const tpath& file) {
  finish_layered_import(main, file, import_dgn(file, import_options(main)));
}

void import_command(tmain_window& main) {
  run_import_command(main, import_title, {{"Microstation (*.dgn)", {"*.dgn"}}}, tread_options::tkind::general,
                     import_dgn_file);
}

const tcommands dgn_command{{708, import_command}};

}  // namespace

}  // namespace kv
