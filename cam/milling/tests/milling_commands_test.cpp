#include "cam/milling/milling_commands.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(milling_commands, follow_the_selection) {
  EXPECT_EQ(milling_command_set({}).bits, 0b1000'0000'0000);
  EXPECT_EQ(milling_command_set({.contours = 2}).bits, 0b1000'0011'1110);
  EXPECT_EQ(milling_command_set({.fixed_cycle = true, .holes_and_threads = true}).bits, 0b1100'1100'0000);
  EXPECT_EQ(milling_command_set({.machining_data = true, .element_feed = true, .pocket = true}).bits, 0b1011'0010'0000);
}

}  // namespace
}  // namespace kv
