#include "shell/exchange/export_frame.hpp"

#include "drawing/screen/screen_window.hpp"

namespace kv {

void run_export_command(tmain_window& main, const tfile_filter& filter, const std::string& extension,
                        const std::function<int(const tpath&)>& write) {
  const tpath& drawing = main.drawing().name();
  const tpath proposed = drawing.extension().empty() ? tpath() : drawing.with_extension(extension);
  int chosen_filter = 0;
  const auto file = choose_save_file(main, "", {filter}, chosen_filter, proposed, extension);
  if (!file) return;
  int error = 0;
  {
    const tbusy_cursor busy(main.screen());
    error = write(*file);
  }
  main.show_error(error);
}

}  // namespace kv
