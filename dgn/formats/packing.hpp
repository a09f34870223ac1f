#pragma once
// The zlib data in the streams of a V8 file.
#include <cstddef>
#include <string>
#include <string_view>

namespace kv::dgn {

bool can_unpack();
bool begins_as_packed(std::string_view bytes);

// Takes memory only as the data come. 0; 100 when they are cut or their checksum is wrong; 8 when they are more than
// the most. After an error the result is empty.
int unpack(std::string_view packed, std::size_t most, std::string& result);

}  // namespace kv::dgn
