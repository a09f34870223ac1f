#pragma once
// Pictures as pixels, and the BMP files that hold them.
#include "platform/files/files.hpp"

#include <cstdint>
#include <optional>
#include <vector>

namespace kv {

struct tbitmap {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;  // 0x00RRGGBB, row by row from the top
  friend bool operator==(const tbitmap&, const tbitmap&) = default;
};

// The picture that begins at a place of a file, whatever its depth; none when there is no whole one.
std::optional<tbitmap> read_bmp_at(tfile& file, std::int64_t place);
// Also from a file that another program holds.
std::optional<tbitmap> read_bmp_file(const tpath& path);
// At the end of the file, whole or not at all; 24 bits a pixel.
int write_bmp(tfile& file, const tbitmap& bitmap);
// Replaces an older file.
int write_bmp_file(const tpath& path, const tbitmap& bitmap);

}  // namespace kv
