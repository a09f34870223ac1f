#pragma once
// Dialogs are described by texts that people write: docs/dialogs.md tells how.
#include "common/translations/text_table.hpp"
#include "platform/dialogs/description.hpp"

#include <stdexcept>
#include <string_view>

namespace kv {

// Its text tells the file, the line and what is wrong: "FREFACE:12: ...".
struct tdescription_error : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Reads a description in UTF-8, in one language. `terms` are the captions that descriptions name by "@".
tdialog_description read_description(std::string_view name, std::string_view utf8, const ttext_table& terms,
                                     tlanguage language);

}  // namespace kv
