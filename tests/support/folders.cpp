// The only test file that is compiled with the folders' names, so that all others are the same in every checkout.
#include "tests/support/folders.hpp"

namespace kv {

tpath source_file(std::string_view name) { return tpath(KELVORANE_SOURCE) / name; }
tpath built_file(std::string_view name) { return tpath(KELVORANE_BUILD) / name; }

}  // namespace kv
