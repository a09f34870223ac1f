#pragma once
// The machines that the operator has chosen: links in pos/ to their programs in pos/outros/.
#include <string>
#include <string_view>

namespace kv {

// The name in the program folder of what an entry such as "pos/post_mill_24" stands for. A link in the user's own
// folder leads into the installation that made it, which may be an older version, or gone: it stands for the same
// machine of this one. Whatever this one doesn't have stays what it is.
std::string chosen_program(std::string_view entry);

}  // namespace kv
