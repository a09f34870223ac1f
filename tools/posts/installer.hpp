#pragma once
// Which of the post-processors in pos/outros/ the operator wants to be offered: those have a link in pos/, so that they
// follow an update.
#include "common/dialogs/ui.hpp"

namespace kv {

// Asks, and installs. False when the dialog is closed without OK, or something could not be done.
bool run_post_installer(tui&);

}  // namespace kv
