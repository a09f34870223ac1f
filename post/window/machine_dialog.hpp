#pragma once
// The main dialog of every post-processor: the operator picks a drawing of the work folder, one of its sequences, a
// program number, a comment and the machine's options, and starts the run.
#include "common/dialogs/ui.hpp"
#include "common/settings/registry.hpp"
#include "post/engine/machine.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

class tpost_dialog : public tdialog_program {
 public:
  // Lists the folder of a document, which is selected, or the current folder for an empty path.
  tpost_dialog(const tpost_machine& machine, tui& ui, const tpath& document);

  void setup(tdialog& dialog) override;
  bool notice(tdialog& dialog, int id, tnotice what) override;
  // Runs the post-processor; the dialog closes when the program is written and no other sequence shall follow.
  bool can_close(tdialog& dialog) override;

 private:
  void list_documents(tdialog& dialog, std::string_view selected);
  void list_sequences(tdialog& dialog);
  void propose_comment(tdialog& dialog);

  tpath document(const tdialog& dialog) const;  // empty while none is selected
  void show_program_number(tdialog& dialog, std::string_view number) const;
  void show_failure(tdialog& dialog, const tpost_job& job, const tpost_error& error);
  void save_controls(const tdialog& dialog) const;  // once their values are good
  void save_options(const tdialog& dialog) const;   // once the program is written
  void save_at_close(const tdialog& dialog) const;
  bool after_run(const tdialog& dialog, const tpost_job& job);

  const tpost_machine& machine_;
  tui& ui_;
  const tpath folder_;
  const std::string first_document_;
  const bool asks_number_;              // some machines have another control under that id
  std::vector<std::string> documents_;  // their names, as the folder has them
};

}  // namespace kv
