#include "platform/dialogs/entry_order.hpp"

#include "platform/base/codepage.hpp"

#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

namespace kv {
namespace {

TEST(entry_order, accents_stand_beside_their_letter) {
  std::vector<std::string_view> names{"zinco", "Ébauche"_t, "aço"_t, "Aco 2", "eixo", "Álamo"_t, "face"};
  std::ranges::sort(names, entry_before);
  EXPECT_EQ(names, (std::vector<std::string_view>{"aço"_t, "Aco 2", "Álamo"_t, "Ébauche"_t, "eixo", "face", "zinco"}));
}

}  // namespace
}  // namespace kv
