#include "platform/base/bitmap.hpp"

#include "tests/support/scratch.hpp"

#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace kv {
namespace {

constexpr std::uint32_t red = 0xFF0000, green = 0x00FF00, blue = 0x0000FF, white = 0xFFFFFF;

std::string little(std::size_t value, int width) {
  std::string bytes;
  for (; width > 0; --width, value >>= 8) bytes += static_cast<char>(value);
  return bytes;
}

struct tsample {
  int width = 0, height = 0, bits = 0, compression = 0;
  std::string table, rows;

  std::string bytes() const {
    const std::size_t pixels_at = 54 + table.size();
    return "BM" + little(pixels_at + rows.size(), 4) + little(0, 4) + little(pixels_at, 4) + little(40, 4) +
           little(static_cast<std::size_t>(width), 4) + little(static_cast<std::size_t>(height), 4) + little(1, 2) +
           little(static_cast<std::size_t>(bits), 2) + little(static_cast<std::size_t>(compression), 4) +
           std::string(20, '\0') + table + rows;
  }
};

const std::string three_colours = little(red, 4) + little(green, 4) + little(blue, 4);

TEST(Bitmap, ReadsPicturesOfEveryDepth) {
  const tbitmap expected{3, 2, {red, green, blue, green, green, red}};
  const tsample samples[] = {
      {3, 2, 4, 0, three_colours, std::string("\x11\x00\0\0\x01\x20\0\0", 8)},
      {3, -2, 8, 0, three_colours, std::string("\0\1\2\0\1\1\0\0", 8)},
      {3, 2, 8, 1, three_colours, std::string("\2\1\1\0\0\0\0\3\0\1\2\0\0\1", 14)},
      {3, 2, 4, 2, three_colours, std::string("\2\x11\1\x00\0\0\0\3\x01\x20\0\1", 12)},
      {3, 2, 16, 0, "", std::string("\xE0\x03\xE0\x03\x00\x7C\0\0\x00\x7C\xE0\x03\x1F\x00\0\0", 16)},
      {3, 2, 16, 3, little(0xF800, 4) + little(0x07E0, 4) + little(0x001F, 4),
       std::string("\xE0\x07\xE0\x07\x00\xF8\0\0\x00\xF8\xE0\x07\x1F\x00\0\0", 16)},
      {3, -2, 32, 0, "",
       little(red, 4) + little(green, 4) + little(blue, 4) + little(green, 4) + little(green, 4) + little(red, 4)},
  };
  tscratch scratch;
  for (const tsample& sample : samples)
    EXPECT_EQ(read_bmp_file(scratch.file("a.bmp", sample.bytes())), expected) << sample.bits << sample.compression;

  const tsample black_and_white{9, 1, 1, 0, little(0, 4) + little(white, 4), std::string("\x80\x80\0\0", 4)};
  EXPECT_EQ(read_bmp_file(scratch.file("a.bmp", black_and_white.bytes())),
            (tbitmap{9, 1, {white, 0, 0, 0, 0, 0, 0, 0, white}}));
}

TEST(Bitmap, ReadsNothingFromDamagedFiles) {
  tscratch scratch;
  const std::string whole = tsample{3, 2, 8, 0, three_colours, std::string(8, '\1')}.bytes();
  ASSERT_TRUE(read_bmp_file(scratch.file("a.bmp", whole)));
  for (std::size_t length = 0; length < whole.size(); ++length)
    EXPECT_FALSE(read_bmp_file(scratch.file("a.bmp", whole.substr(0, length)))) << length;
  // Any one byte wrong: a picture or none, but nothing beyond the file.
  for (const tsample& sample : {tsample{3, 2, 8, 1, three_colours, std::string("\2\1\1\0\0\0\0\3\0\1\2\0\0\1", 14)},
                                tsample{3, 2, 4, 0, three_colours, std::string(8, '\1')}})
    for (std::size_t at = 0; at < sample.bytes().size(); ++at)
      for (int value : {0, 1, 0x7F, 0xFF}) {
        std::string damaged = sample.bytes();
        damaged[at] = static_cast<char>(value);
        if (auto bitmap = read_bmp_file(scratch.file("a.bmp", damaged))) {
          EXPECT_EQ(bitmap->pixels.size(), static_cast<std::size_t>(bitmap->width) * bitmap->height);
        }
      }
  EXPECT_FALSE(read_bmp_file(scratch / "missing.bmp"));
}

TEST(Bitmap, WritesItsPixelsBehindFourEmptyBytes) {
  tscratch scratch;
  const tbitmap wide{100, 1, std::vector<std::uint32_t>(100, 0x123456)};
  ASSERT_EQ(write_bmp_file(scratch / "a.bmp", wide), 0);
  const std::string bytes = bytes_of(scratch / "a.bmp");
  ASSERT_EQ(bytes.size(), 58 + 300U);
  EXPECT_EQ(bytes.substr(0, 14), "BM" + little(358, 4) + little(0, 4) + little(58, 4));
  EXPECT_EQ(bytes.substr(54, 7), std::string("\0\0\0\0\x56\x34\x12", 7));

  // Behind whatever the file holds.
  tfile file;
  ASSERT_EQ(file.open(scratch / "a.bmp", topen::read_write), 0);
  const tbitmap small{2, 3, {red, green, blue, white, red, 0}};
  ASSERT_EQ(write_bmp(file, small), 0);
  EXPECT_EQ(read_bmp_at(file, 358), small);
  EXPECT_EQ(read_bmp_at(file, 0), wide);
}

}  // namespace
}  // namespace kv
