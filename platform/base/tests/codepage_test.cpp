#include "platform/base/codepage.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(codepage, a_literal_is_made_of_single_bytes) {
  EXPECT_EQ("Construção"_t, "Constru\xE7\xE3o");
  EXPECT_EQ("€ ž"_t, "\x80 \x9E");
}

TEST(codepage, every_byte_survives_the_way_out_and_back) {
  std::string all;
  for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
  EXPECT_EQ(from_utf8(to_utf8(all)), all);
}

TEST(codepage, what_is_missing_or_damaged_becomes_a_question_mark) {
  EXPECT_EQ(from_utf8("a\u4E2Db"), "a?b");
  EXPECT_EQ(from_utf8("a\xC3"), "a?");
  EXPECT_EQ(from_utf8("\xE7x"), "?x");
}

}  // namespace
}  // namespace kv
