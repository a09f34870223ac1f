#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "shell/choosers/choosers.hpp"

#include <unordered_set>

namespace kv {

namespace {

constexpr int active_list = 101, inactive_list = 102;
// It moves what is highlighted in the list to the other one.
constexpr int button_of(int list) { return list + 10; }

const tdialog_use names_use("ATNOME", 451,
                            {active_list, inactive_list, button_of(active_list), button_of(inactive_list)});

std::unordered_set<std::string> highlighted(const tdialog& dialog, int list) {
  std::unordered_set<std::string> names;
  for (int entry = 0; entry < dialog.count(list); ++entry)
    if (dialog.entry_selected(list, entry)) names.insert(dialog.entry_text(list, entry));
  return names;
}

class tnames_dialog : public thelped_dialog {
 public:
  explicit tnames_dialog(std::vector<tnamed_choice>& names) : thelped_dialog(names_use.help_context), names_(names) {}

  void setup(tdialog& dialog) override {
    for (int list : {active_list, inactive_list}) {
      dialog.clear_entries(list);
      dialog.enable(button_of(list), false);
    }
    for (const tnamed_choice& choice : names_)
      dialog.add_entry(choice.active ? active_list : inactive_list, choice.name);
  }

 private:
  void react(tdialog& dialog, int id, tnotice what) override {
    for (int list : {active_list, inactive_list}) {
      if (id == list && what == tnotice::selection_changed)
        dialog.enable(button_of(list), !highlighted(dialog, list).empty());
      if ((id == list && what == tnotice::double_clicked) || (id == button_of(list) && what == tnotice::clicked))
        move_from(dialog, list);
    }
  }

  void move_from(tdialog& dialog, int list) {
    const auto moved = highlighted(dialog, list);
    for (tnamed_choice& choice : names_) {
      if (!moved.contains(choice.name)) continue;
      choice.active = !choice.active;
      choice.changed = true;
    }
    setup(dialog);
  }

  std::vector<tnamed_choice>& names_;
};

}  // namespace

bool choose_active_names(tui& ui, std::vector<tnamed_choice>& names) {
  tnames_dialog dialog(names);
  return ui.run_dialog(names_use.name, dialog) == button_ok;
}

}  // namespace kv
