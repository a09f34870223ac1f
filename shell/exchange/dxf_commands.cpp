// DXF from the File menu and from other programs.
#include "drawing/screen/screen_window.hpp"
#include "exchange/dxf/dxf_reader.hpp"
#include "exchange/dxf/dxf_writer.hpp"
#include "shell/exchange/export_frame.hpp"
#include "shell/exchange/import_frame.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/open_service.hpp"

namespace kv {

namespace {

constexpr int import_title = 711;

tfile_filter dxf_files() { return {"DXF (*.dxf)", {"*.dxf"}}; }

void import_dxf_file(tmain_window& main, const tpath& file) {
  finish_layered_import(main, file, import_dxf(main.drawing(), file, import_options(main)));
}

void import_command(tmain_window& main) {
  run_import_command(main, import_title, {dxf_files()}, tread_options::tkind::general, import_dxf_file);
}

void export_command(tmain_window& main) {
  run_export_command(main, dxf_files(), ".dxf", [&](const tpath& file) { return export_dxf(main.drawing(), file); });
}

const tcommands dxf_commands{{700, import_command}, {720, export_command}};
const tfile_opener opens_dxf(".dxf", import_dxf_file);

}  // namespace

}  // namespace kv
