#pragma once
// The window in which an operator copies the program of a sequence to a machine's folder.
#include "companions/copier/copy/machines.hpp"
#include "companions/shared/path_field.hpp"
#include "companions/shared/sequence_window.hpp"

namespace kv {

class tcopier_window : public tsequence_window {
 public:
  enum tcontrols { name_field = 105, folder_list, machine_list = 108, sequence_name_check = 110, browse_button };

  tcopier_window(tui& ui, const std::vector<std::string>& arguments);

 private:
  void fill() override;
  void sequence_selected() override;
  void react(int id, tnotice what) override;
  bool busy() const override { return copying_; }
  void closing() override;

  tcopier_machine machine() const;
  void propose_name();
  void fit_name_to_machine();
  void browse();
  tpath take_folder();  // which becomes the first of the list
  int copy();

  std::vector<tcopier_machine> machines_;
  std::vector<tpath> folders_;  // as the list has them
  tpath_field name_{name_field}, folder_{folder_list};
  tpath proposed_;  // the name that the window has given last
  bool copying_ = false;
};

}  // namespace kv
