#pragma once
// The vector pictures of the program folder, "pictures/NAME.svg", as pixels.
#include "platform/base/bitmap.hpp"

#include <optional>
#include <string_view>

namespace kv {

// On white, so many times the size that its file names. None when there is no such picture.
std::optional<tbitmap> vector_picture(std::string_view name, double scale = 1);

}  // namespace kv
