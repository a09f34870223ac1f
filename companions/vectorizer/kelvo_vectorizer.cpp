// Turns a scanned drawing into a points file.
#include "common/help/viewer.hpp"
#include "companions/vectorizer/window/vectorizer.hpp"
#include "platform/gui/application.hpp"

int main(int argc, char** argv) {
  using namespace kv;
  tapplication application(argc, argv);
  take_desktop_language();
  tui ui(application.dialogs(), read_language());
  application.set_language(language_code(ui.language()));
  const thelp_viewer help(ui, make_help_window);
  tvectorizer_window vectorizer(ui);
  vectorizer.window().show();
  return application.run();
}
