#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "shell/choosers/choosers.hpp"

namespace kv {

namespace {

constexpr int all_button = 90, none_button = 91, invert_button = 92;
constexpr int last_level = 99;
constexpr int box_of(int level) { return 100 + level; }

std::vector<int> controls() {
  std::vector<int> all{all_button, none_button, invert_button};
  for (int level = 1; level <= last_level; ++level) all.push_back(box_of(level));
  return all;
}
const tdialog_use levels_use("TABNIVEL", 416, controls());

class tlevels_dialog : public thelped_dialog {
 public:
  explicit tlevels_dialog(std::bitset<256>& hidden) : thelped_dialog(levels_use.help_context), hidden_(hidden) {}

  void setup(tdialog& dialog) override {
    for (int level = 1; level <= last_level; ++level) dialog.check(box_of(level), !hidden_[level]);
  }

  bool can_close(tdialog& dialog) override {
    hidden_.reset();
    for (int level = 1; level <= last_level; ++level) hidden_[level] = !dialog.checked(box_of(level));
    return true;
  }

 private:
  void react(tdialog& dialog, int id, tnotice what) override {
    if (what != tnotice::clicked || id < all_button || id > invert_button) return;
    for (int level = 1; level <= last_level; ++level)
      dialog.check(box_of(level), id == invert_button ? !dialog.checked(box_of(level)) : id == all_button);
  }

  std::bitset<256>& hidden_;
};

}  // namespace

bool choose_hidden_levels(tui& ui, std::bitset<256>& hidden) {
  tlevels_dialog dialog(hidden);
  return ui.run_dialog(levels_use.name, dialog) == button_ok;
}

}  // namespace kv
