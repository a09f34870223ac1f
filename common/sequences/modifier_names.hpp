#pragma once
// What an operator calls the modifiers of a sequence.
#include "common/sequences/sequence_list.hpp"
#include "common/translations/ui_texts.hpp"

#include <string>

namespace kv {

inline std::string modifier_name(const tui_texts& texts, tseq_type modifier) {
  return std::string(ui_text(texts, 648 + modifier));
}

}  // namespace kv
