#include "common/records/telement.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(telement, fields_stand_at_their_bytes) {
  telement e;
  e.set_kind(el_segment);
  set_element_stamp(e, 0xBEEF);
  e.set_segment({{1, 2}, {3, 4}, 0.5});
  set_element_comp_value(e, 1.5f);
  EXPECT_EQ(e.bytes[0], 2);
  EXPECT_EQ(e.bytes[3], 0xEF);
  EXPECT_EQ(e.bytes[4], 0xBE);
  EXPECT_EQ(e.get<double>(76), 3);
  EXPECT_EQ(e.get<double>(92), 0.5);
  EXPECT_EQ(e.get<float>(41), 1.5f);
  EXPECT_EQ(element_stamp(e), 0xBEEF);
}

TEST(telement, a_flag_touches_only_its_own_bit) {
  telement e;
  set_element_flags(e, 0x0001);
  set_element_flag(e, flag_partial);
  EXPECT_EQ(element_flags(e), 0x0011);
  unselect_element(e);
  EXPECT_EQ(element_flags(e), 0x0010);
}

TEST(telement, a_text_keeps_to_its_field) {
  telement e;
  e.put<std::uint8_t>(61, 7);
  e.put_text(1, 59, std::string(80, 'x'));
  EXPECT_EQ(e.text(1, 59), std::string(59, 'x'));
  EXPECT_EQ(e.bytes[61], 7);
  e.bytes[1] = 255;  // as a damaged file has it
  EXPECT_EQ(e.text(1, 59).size(), 59u);
}

}  // namespace
}  // namespace kv
