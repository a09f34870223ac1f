#pragma once
// A dialog by name, together with what it enters.
#include "common/dialogs/data_dialog.hpp"
#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kv {

// A constant beside the function that lists the fields:
//
//   const tdata_form<thole> hole_form("FREFURO", 2105, hole_fields);
//   if (hole_form.run(ui, units, hole) == button_ok) ...
template <class Values>
class tdata_form {
 public:
  // `controls` are those that the code names besides the ones of the fields.
  tdata_form(std::string_view name, int help, tfields (*bind)(Values&), std::vector<int> controls = {})
      : fields(bind), help_context(help), use_(name, help, std::move(controls), [bind] {
          static Values none{};
          return bind(none);
        }) {}

  // The values change unless the operator cancels.
  int run(tui& ui, const tdisplay_units& units, Values& values) const {
    return run_as<tdata_dialog>(ui, units, values);
  }
  int run(tui& ui, const tdisplay_units& units, Values& values, const tpicking& picking) const {
    return run_as<tcommand_dialog>(ui, units, values, picking);
  }

  const std::string& name() const { return use_.name; }
  tfields (*const fields)(Values&);
  const int help_context;

 private:
  template <class Dialog, class... More>
  int run_as(tui& ui, const tdisplay_units& units, Values& values, const More&... more) const {
    Values entered = values;
    Dialog dialog(ui, units, fields(entered), help_context, more...);
    int result = ui.run_dialog(name(), dialog);
    if (result != button_cancel) values = std::move(entered);
    return result;
  }

  tdialog_use use_;
};

}  // namespace kv
