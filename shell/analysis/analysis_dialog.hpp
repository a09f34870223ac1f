#pragma once
// What the dialogs of the analyses share: the choice of a machining or a sequence, and the operator's machines, each of
// which keeps its limits in the settings.
#include "common/dialogs/data_dialog.hpp"
#include "shell/settings/settings_table.hpp"

#include <optional>

namespace kv {

struct tanalysis_subject {
  std::string name;
  std::vector<std::int32_t> machinings;
};
struct tanalysis_subjects {
  std::vector<tanalysis_subject> machinings, sequences;
};

// The limits that the fields are bound to.
struct tmachine_limits {
  std::string key;  // of the settings, above the machines
  tstored_values values;
  std::function<void()> reset;
};

class tanalysis_dialog : public tdata_dialog {
 public:
  static constexpr int subject_combo = 101, machining_button = 102, sequence_button = 103, machine_combo = 104,
                       add_button = 105, remove_button = 106;

  tanalysis_dialog(tui&, const tdisplay_units&, const tfields&, int help_context, tmachine_limits,
                   const tanalysis_subjects&);

  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;
  // After OK.
  const tanalysis_subject& chosen() const { return *chosen_; }

 private:
  bool can_confirm() override;
  const std::vector<tanalysis_subject>& offered();
  void list_subjects();
  void list_machines();
  void load_machine(int entry);
  void save_machine();
  void analysis_machine_changed();
  void analysis_machine_add();
  void analysis_machine_remove();
  void follow_checks();

  const tfields fields_;
  const tmachine_limits limits_;
  const tanalysis_subjects& subjects_;
  std::string machine_;  // empty = none
  const tanalysis_subject* chosen_ = nullptr;
};

}  // namespace kv
