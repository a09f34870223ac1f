#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "shell/choosers/choosers.hpp"

namespace kv {

namespace {

constexpr int layer_list = 101;
const tdialog_use layers_use("LAYERSDXF", no_help, {layer_list});

class tlayers_dialog : public tdialog_program {
 public:
  explicit tlayers_dialog(std::span<const std::string> names) : wanted(names.size()), names_(names) {}

  void setup(tdialog& dialog) override {
    for (std::size_t layer = 0; layer < names_.size(); ++layer)
      if (!names_[layer].empty()) dialog.add_entry(layer_list, names_[layer], static_cast<std::intptr_t>(layer));
    for (int entry = 0; entry < dialog.count(layer_list); ++entry) dialog.select_entry(layer_list, entry, true);
    dialog.set_top_entry(layer_list, 0);
  }

  bool can_close(tdialog& dialog) override {
    for (int entry = 0; entry < dialog.count(layer_list); ++entry)
      wanted[dialog.entry_value(layer_list, entry)] = dialog.entry_selected(layer_list, entry);
    return true;
  }

  std::vector<bool> wanted;

 private:
  std::span<const std::string> names_;
};

}  // namespace

std::optional<std::vector<bool>> choose_layers(tui& ui, std::span<const std::string> names) {
  tlayers_dialog dialog(names);
  if (ui.run_dialog(layers_use.name, dialog) != button_ok) return std::nullopt;
  return dialog.wanted;
}

}  // namespace kv
