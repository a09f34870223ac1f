#pragma once
// What the code expects to find in the description of a dialog. Every program that makes such constants can have the
// descriptions held against them.
#include "common/dialogs/fields.hpp"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

inline constexpr int no_help = 0;  // for a dialog without a Help button

// A constant in the source file that runs the dialog.
class tdialog_use {
 public:
  tdialog_use(
      std::string_view name, int help_context, std::vector<int> controls,
      std::function<tfields()> fields = [] { return tfields(); });
  ~tdialog_use();
  tdialog_use(const tdialog_use&) = delete;
  tdialog_use& operator=(const tdialog_use&) = delete;

  const std::string name;
  const int help_context;  // of its Help button
  const std::vector<int> controls;
  const std::function<tfields()> fields;
};

// What is wrong with a description, a line for each fault: controls that are missing or of another kind.
std::vector<std::string> faults_of(const tdialog_use&, const tdialog_description&);

// The numbers in a description that none of its uses names: what an operator sets there steers nothing. The buttons
// that every dialog has and what belongs to a named field are left out.
std::vector<int> controls_without_use(const tdialog_description&, std::span<const tdialog_use* const>);

// Those of the running program.
const std::vector<const tdialog_use*>& dialog_uses();

}  // namespace kv
