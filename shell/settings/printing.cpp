#include "shell/settings/printing.hpp"

#include "common/settings/registry.hpp"
#include "shell/window/events.hpp"

namespace kv {

namespace {

struct tkept_printing : tprinting {
  explicit tkept_printing(tmain_window& main)
      : tprinting{.printer = usual_printer(system_printers()),
                  .settings = load_print_settings(),
                  .texts = {.company_name = read_company_name(), .texts = main.ui().texts}} {}
};

const thook finds_printer(tevent::load_settings,
                          [](tmain_window& main) { main.has_printer = !printing_of(main).printer.name.empty(); });
const thook saves_page(tevent::save_settings,
                       [](tmain_window& main) { save_print_settings(printing_of(main).settings); });

}  // namespace

tprinting& printing_of(tmain_window& main) {
  tprinting& printing = main.state<tkept_printing>();
  printing.texts.document = main.drawing().name();
  return printing;
}

}  // namespace kv
