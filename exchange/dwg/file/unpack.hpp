#pragma once
// The two ways in which pages are packed: runs of bytes take turns with matches, which repeat what came before.
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace kv::dwg {

// None for damaged data, and for those that give more than the most.
std::optional<std::string> unpack_2004(std::string_view packed, std::size_t most);  // of 2010 and later, too
std::optional<std::string> unpack_2007(std::string_view packed, std::size_t most);

}  // namespace kv::dwg
