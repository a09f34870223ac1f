#include "companions/editor/window/search_box.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"

#include <utility>

namespace kv {
namespace {

constexpr int wanted_field = 100, replacement_field = 101, whole_word = 110, match_case = 111, upward = 112;
constexpr int replace_button = 120, replace_all_button = 121;

const tdialog_use find_use("EDITOR_FIND", no_help, {wanted_field, whole_word, match_case, upward});
const tdialog_use replace_use("EDITOR_REPLACE", no_help,
                              {wanted_field, replacement_field, whole_word, match_case, replace_button,
                               replace_all_button});

}  // namespace

tsearch_box::tsearch_box(tui& ui, twindow& parent, bool replaces, ttaker taker)
    : taker_(std::move(taker)),
      window_(make_dialog_window({.parent = &parent}, ui.describe((replaces ? replace_use : find_use).name), *this,
                                 *this)) {}

void tsearch_box::show(std::optional<std::string_view> wanted) {
  if (wanted) dialog().set_text(wanted_field, wanted->substr(0, wanted->find_first_of(line_end)));
  window_->bring_to_front();
  dialog().focus(wanted_field);
  dialog().select_all(wanted_field);
}

void tsearch_box::setup(tdialog& dialog) { notice(dialog, wanted_field, tnotice::text_changed); }

bool tsearch_box::notice(tdialog& dialog, int id, tnotice what) {
  const tsearch search{dialog.text(wanted_field), dialog.checked(match_case), dialog.checked(whole_word),
                       dialog.checked(upward)};
  for (const int button : {button_ok, replace_button, replace_all_button})
    dialog.enable(button, !search.wanted.empty());
  if (what != tnotice::clicked) return false;
  if (id == button_cancel) {
    hide();
    taker_(twish::leave, search, {});
  }
  if (id == button_ok) taker_(twish::find, search, {});
  if (id == replace_button || id == replace_all_button)
    taker_(id == replace_button ? twish::replace : twish::replace_all, search, dialog.text(replacement_field));
  return true;
}

}  // namespace kv
