#pragma once
// The main dialog of every post-processor: the operator picks a drawing of the work folder, one of its sequences, a
// program number, a comment and the machine's options, and starts the run.
#include "common/dialogs/sequence_lists.hpp"
#include "common/dialogs/ui.hpp"
#include "common/settings/registry.hpp"
#include "post/engine/machine.hpp"

namespace kv {

class tpost_dialog : public tdialog_program {
 public:
  // Lists the folder of a document, which is selected, or the current folder for an empty path.
  tpost_dialog(const tpost_machine& machine, tui& ui, const tpath& document);

  void setup(tdialog& dialog) override;
  bool notice(tdialog& dialog, int id, tnotice what) override;
  bool can_close(tdialog& dialog) override { return run_chosen_sequence(dialog); }

 private:
  // Runs the post-processor. True when the program is written and no other sequence shall follow.
  bool run_chosen_sequence(tdialog& dialog);
  void propose_comment(tdialog& dialog);
  void show_program_number(tdialog& dialog, std::string_view number) const;
  void show_failure(tdialog& dialog, const tpost_job& job, const tpost_error& error);
  void save_controls(const tdialog& dialog) const;  // once their values are good
  void save_options(const tdialog& dialog) const;   // once the program is written
  void save_at_close(const tdialog& dialog) const;
  bool after_run(const tdialog& dialog, const tpost_job& job);

  const tpost_machine& machine_;
  tui& ui_;
  tsequence_lists lists_;
  const bool asks_number_;  // some machines have another control under that id
};

}  // namespace kv
