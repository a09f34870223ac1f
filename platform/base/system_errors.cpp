#include "platform/base/system_errors.hpp"

#include "platform/base/codepage.hpp"

#include <system_error>

namespace kv {

std::string system_error_text(int errno_value) { return from_utf8(std::generic_category().message(errno_value)); }

}  // namespace kv
