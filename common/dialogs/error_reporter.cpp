#include "common/dialogs/error_reporter.hpp"

#include "common/dialogs/box_description.hpp"
#include "common/dialogs/error_viewer.hpp"
#include "common/dialogs/help.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "common/dialogs/ui.hpp"
#include "common/text/format.hpp"

#include <utility>

namespace kv {

namespace {

constexpr int first_help_context = 20000;

std::function<void(int, std::string_view)> error_viewer;

struct terror_box : tdialog_program {
  int error;
  explicit terror_box(int number) : error(number) {}
  bool notice(tdialog&, int id, tnotice what) override {
    if (id == button_help && what == tnotice::clicked) show_help(first_help_context + error);
    return false;
  }
};

}  // namespace

void set_error_viewer(std::function<void(int, std::string_view)> viewer) { error_viewer = std::move(viewer); }

void terror_reporter::set_error_number(int number) { parameter_ = int_to_str(number); }

void terror_reporter::set_error_text(std::string_view text) { parameter_ = text; }

void terror_reporter::show_error(int number) { show(number, "stop"); }

void terror_reporter::show_warning(int number) { show(number, "exclamation"); }

void terror_reporter::show(int number, std::string_view picture) {
  std::string parameter = std::exchange(parameter_, {});
  if (number == 0) return;
  if (error_viewer) return error_viewer(number, parameter);
  terror_box box(number);
  ui_.run_dialog(describe_box({.caption = error_text(texts, error_caption),
                               .text = error_text(texts, number, parameter),
                               .text_id = 101,
                               .picture = picture,
                               .picture_id = 102,
                               .buttons = {button_ok, button_help}},
                              ui_.language()),
                 box);
}

}  // namespace kv
