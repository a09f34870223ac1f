#pragma once
// The dialog in which an operator sets a peripheral up.
#include "common/dialogs/ui.hpp"
#include "companions/transfer/engine/peripherals.hpp"

#include <optional>

namespace kv {

// None when he cancels.
std::optional<tperipheral_settings> configure_port(tui& ui, ttransfer_mode mode, std::string_view name,
                                                   const tperipheral_settings& settings);

}  // namespace kv
