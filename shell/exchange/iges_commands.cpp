// IGES from the File menu.
#include "common/settings/registry.hpp"
#include "drawing/screen/screen_window.hpp"
#include "exchange/iges/iges_reader.hpp"
#include "exchange/iges/iges_writer.hpp"
#include "shell/exchange/export_frame.hpp"
#include "shell/exchange/import_frame.hpp"
#include "shell/window/commands.hpp"

namespace kv {

namespace {

constexpr int import_title = 712;

void import_iges_file(tmain_window& main, const tpath& file) {
  finish_import(main, file, {import_iges(main.drawing(), file, import_options(main))});
}

void import_command(tmain_window& main) {
  run_import_command(main, import_title, {{"IGES (*.igs;*.iges)", {"*.igs", "*.iges"}}}, tread_options::tkind::general,
                     import_iges_file);
}

// Now, for a drawing that was never saved.
tdate_time last_change(const tdocument& drawing) {
  tdate_time time{};
  const bool has_file = drawing.file.is_open() || drawing.read_only;
  return has_file && read_file_time(drawing.name(), time) == 0 ? time : current_time();
}

void export_command(tmain_window& main) {
  run_export_command(main, {"IGES (*.igs)", {"*.igs"}}, ".igs", [&](const tpath& file) {
    return export_iges(main.drawing(), file, read_company_name(), last_change(main.drawing()));
  });
}

const tcommands iges_commands{{702, import_command}, {721, export_command}};

}  // namespace

}  // namespace kv
