#include "platform/base/byte_reader.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr std::string_view bytes = "\x01\x02\x03\x04\x05";

TEST(byte_reader, reads_up_to_the_last_byte) {
  tbyte_reader reader(bytes, 1);
  EXPECT_EQ(reader.read<std::uint16_t>(), 0x0302);
  EXPECT_EQ(reader.take(2), "\x04\x05");
  EXPECT_EQ(reader.read_at<std::uint32_t>(1), 0x05040302u);
  EXPECT_FALSE(reader.seek(5).failed());
}

TEST(byte_reader, gives_nothing_more_after_it_has_failed) {
  tbyte_reader reader(bytes);
  EXPECT_EQ(reader.read_at<std::uint32_t>(2), 0u);
  EXPECT_EQ(reader.read_at<std::uint8_t>(0), 0);
  EXPECT_EQ(reader.left(), 0u);
  EXPECT_TRUE(reader.failed());
}

TEST(byte_reader, no_count_or_position_wraps_round) {
  EXPECT_TRUE(tbyte_reader(bytes, 6).failed());
  EXPECT_EQ(tbyte_reader(bytes, 2).take(UINT64_MAX), "");
  EXPECT_TRUE(tbyte_reader(bytes).holds(2, 2));
  EXPECT_FALSE(tbyte_reader(bytes).holds(3, 2));
  EXPECT_FALSE(tbyte_reader(bytes).holds(std::uint64_t{1} << 61, 8));
}

}  // namespace
}  // namespace kv
