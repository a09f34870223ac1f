#include "platform/base/bitmap.hpp"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <span>
#include <string>

namespace kv {
namespace {

constexpr std::size_t file_header = 14, info_header = 40, headers = file_header + info_header;
constexpr std::size_t gap = 4;  // between the headers and the pixels that we write
enum tcompression : std::uint32_t { bi_rgb, bi_rle8, bi_rle4, bi_bitfields };

using tbytes = std::span<const unsigned char>;

std::uint32_t number(tbytes bytes, std::size_t at, std::size_t width) {
  std::uint32_t value = 0;
  for (std::size_t i = 0; i < width; ++i) value |= std::uint32_t{bytes[at + i]} << (8 * i);
  return value;
}

void put_number(std::string& bytes, std::size_t value, std::size_t width) {
  for (std::size_t i = 0; i < width; ++i) bytes += static_cast<char>(value >> (8 * i) & 0xFF);
}

constexpr std::size_t row_size(std::size_t width, std::size_t bits) { return (bits * width + 31) / 32 * 4; }

struct tbmp_header {
  std::int32_t width = 0, height = 0;  // a negative height: the rows begin at the top
  std::size_t bits = 0, colours = 0, pixels_at = 0;
  std::uint32_t compression = bi_rgb;
};

std::optional<tbmp_header> read_header(tbytes file) {
  constexpr std::uint32_t signature = 0x4D42;
  if (file.size() < headers || number(file, 0, 2) != signature || number(file, 14, 4) != info_header) return {};
  tbmp_header header{.width = static_cast<std::int32_t>(number(file, 18, 4)),
                     .height = static_cast<std::int32_t>(number(file, 22, 4)),
                     .bits = number(file, 28, 2),
                     .colours = number(file, 46, 4),
                     .pixels_at = number(file, 10, 4),
                     .compression = number(file, 30, 4)};
  constexpr std::int32_t longest = 1 << 20;
  constexpr std::int64_t most_pixels = 1 << 28;
  const bool sound = header.width > 0 && header.width <= longest && header.height != 0 && header.height <= longest &&
                     header.height >= -longest && header.pixels_at >= headers && header.pixels_at <= file.size() &&
                     std::int64_t{header.width} * std::abs(header.height) <= most_pixels;
  if (!sound) return {};
  return header;
}

// Up to 256 colours; what a pixel names beyond the table is black.
std::vector<std::uint32_t> colour_table(tbytes file, const tbmp_header& header) {
  std::vector<std::uint32_t> table(256);
  if (header.bits > 8) return table;
  std::size_t count = std::size_t{1} << header.bits;
  if (header.colours != 0) count = std::min(count, header.colours);
  count = std::min(count, (header.pixels_at - headers) / 4);
  for (std::size_t i = 0; i < count; ++i) table[i] = number(file, headers + 4 * i, 4) & 0xFFFFFF;
  return table;
}

// Where the colours of a pixel of 16 or 32 bits stand.
struct tchannels {
  std::uint32_t red = 0, green = 0, blue = 0;

  static std::uint32_t level(std::uint32_t pixel, std::uint32_t mask) {
    if (mask == 0) return 0;
    const std::uint32_t lowest = mask & (~mask + 1);
    return static_cast<std::uint32_t>(std::uint64_t{(pixel & mask) / lowest} * 255 / (mask / lowest));
  }
  std::uint32_t colour(std::uint32_t pixel) const {
    if (red == 0xFF0000 && green == 0xFF00 && blue == 0xFF) return pixel & 0xFFFFFF;
    return level(pixel, red) << 16 | level(pixel, green) << 8 | level(pixel, blue);
  }
};

tchannels channels(tbytes file, const tbmp_header& header) {
  if (header.compression == bi_bitfields && header.pixels_at >= headers + 12)
    return {number(file, headers, 4), number(file, headers + 4, 4), number(file, headers + 8, 4)};
  if (header.bits == 16) return {0x7C00, 0x03E0, 0x001F};
  return {0xFF0000, 0xFF00, 0xFF};
}

// The rows as they stand in the file, each pixel with `bits`.
std::optional<tbitmap> read_rows(tbytes file, const tbmp_header& header, tbytes rows) {
  const auto width = static_cast<std::size_t>(header.width), height = static_cast<std::size_t>(std::abs(header.height));
  const std::size_t bits = header.bits, row = row_size(width, bits);
  if (rows.size() / row < height) return {};
  const auto table = colour_table(file, header);
  const tchannels places = channels(file, header);
  tbitmap bitmap{header.width, std::abs(header.height), std::vector<std::uint32_t>(width * height)};
  for (std::size_t y = 0; y < height; ++y) {
    const tbytes from = rows.subspan((header.height < 0 ? y : height - 1 - y) * row, row);
    std::uint32_t* to = bitmap.pixels.data() + y * width;
    for (std::size_t x = 0; x < width; ++x) {
      if (bits > 8) {
        to[x] = places.colour(number(from, x * bits / 8, bits / 8));
        continue;
      }
      const std::size_t shift = 8 - bits - x * bits % 8;
      to[x] = table[from[x * bits / 8] >> shift & ((1U << bits) - 1)];
    }
  }
  return bitmap;
}

// Packed rows as plain ones with 8 bits a pixel: runs of one colour, single pixels, and marks for the end of a row, the
// end of the picture and a step to the right and up.
std::vector<unsigned char> unpacked_rows(tbytes packed, const tbmp_header& header) {
  const auto width = static_cast<std::size_t>(header.width), height = static_cast<std::size_t>(std::abs(header.height));
  const std::size_t row = row_size(width, 8);
  std::vector<unsigned char> rows(row * height);
  const bool halves = header.bits == 4;
  std::size_t x = 0, y = 0, at = 0;
  auto put = [&](unsigned colour) {
    if (x < width && y < height) rows[y * row + x] = static_cast<unsigned char>(colour);
    ++x;
  };
  auto colour = [&](unsigned byte, std::size_t i) { return !halves ? byte : i % 2 == 0 ? byte >> 4 : byte & 15; };
  while (at + 2 <= packed.size() && y < height) {
    const unsigned count = packed[at], value = packed[at + 1];
    at += 2;
    if (count > 0) {
      for (std::size_t i = 0; i < count; ++i) put(colour(value, i));
    } else if (value == 0) {
      x = 0, ++y;
    } else if (value == 1) {
      break;
    } else if (value == 2) {
      if (at + 2 > packed.size()) break;
      x += packed[at], y += packed[at + 1];
      at += 2;
    } else {
      const std::size_t bytes = halves ? (value + 1) / 2 : value;
      if (at + bytes > packed.size()) break;
      for (std::size_t i = 0; i < value; ++i) put(colour(packed[at + (halves ? i / 2 : i)], i));
      at += (bytes + 1) / 2 * 2;
    }
  }
  return rows;
}

std::optional<tbitmap> decode(tbytes file) {
  auto header = read_header(file);
  if (!header) return {};
  const tbytes rows = file.subspan(header->pixels_at);
  const std::size_t bits = header->bits;
  switch (header->compression) {
    case bi_rgb:
      if (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32) return {};
      return read_rows(file, *header, rows);
    case bi_bitfields:
      if (bits != 16 && bits != 32) return {};
      return read_rows(file, *header, rows);
    case bi_rle8:
    case bi_rle4: {
      constexpr std::int64_t most_pixels = 1 << 26;  // a few packed bytes may stand for any number
      if (bits != (header->compression == bi_rle8 ? 8 : 4) || header->height < 0 ||
          std::int64_t{header->width} * header->height > most_pixels)
        return {};
      const auto plain = unpacked_rows(rows, *header);
      header->bits = 8;
      return read_rows(file, *header, plain);
    }
    default:
      return {};
  }
}

std::string encode(const tbitmap& bitmap) {
  const auto width = static_cast<std::size_t>(bitmap.width), height = static_cast<std::size_t>(bitmap.height);
  const std::size_t row = row_size(width, 24), pixels_at = headers + gap;
  std::string bytes = "BM";
  bytes.reserve(pixels_at + row * height);
  for (std::size_t value : {pixels_at + row * height, std::size_t{0}, pixels_at, info_header, width, height})
    put_number(bytes, value, 4);
  put_number(bytes, 1, 2);
  put_number(bytes, 24, 2);
  put_number(bytes, bi_rgb, 4);
  put_number(bytes, row * height, 4);
  bytes.resize(pixels_at);
  for (std::size_t y = height; y-- > 0;) {
    for (std::size_t x = 0; x < width; ++x) put_number(bytes, bitmap.pixels[y * width + x], 3);
    bytes.resize(pixels_at + row * (height - y));
  }
  return bytes;
}

}  // namespace

std::optional<tbitmap> read_bmp_at(tfile& file, std::int64_t place) {
  const std::int64_t size = file.size() - place;
  if (place < 0 || size < static_cast<std::int64_t>(headers) || file.seek(place) != 0) return {};
  std::vector<unsigned char> bytes(static_cast<std::size_t>(size));
  if (file.read(bytes) != 0) return {};
  return decode(bytes);
}

std::optional<tbitmap> read_bmp_file(const tpath& path) {
  tfile file;
  if (file.open(path, topen::read_held) != 0) return {};
  return read_bmp_at(file, 0);
}

int write_bmp(tfile& file, const tbitmap& bitmap) { return file.append(encode(bitmap)); }

int write_bmp_file(const tpath& path, const tbitmap& bitmap) {
  return replace_whole_file(path, encode(bitmap), tlinks::followed);
}

}  // namespace kv
