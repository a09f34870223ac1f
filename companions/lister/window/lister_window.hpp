#pragma once
// The window in which an operator prints the program and the report of a sequence.
#include "common/printing/printer_dialog.hpp"
#include "companions/shared/sequence_window.hpp"

namespace kv {

class tlister_window : public tsequence_window {
 public:
  enum tcontrols { printer_list = 104, lines_field, program_check, report_check };

  tlister_window(tui& ui, const std::vector<std::string>& arguments, tprinters& printers = system_printers());

 private:
  void fill() override;
  void react(int id, tnotice what) override;
  bool busy() const override { return printing_; }

  void start_printing();
  void save_settings(int lines) const;
  // As a job of its own. A message number.
  int print(const tpath& file, const tchosen_sequence& sequence, const tchosen_printer& printer, int lines);

  tprinters& printers_;
  bool printing_ = false;
};

}  // namespace kv
