#include "post/lathe/lathe_settings.hpp"

#include "post/engine/block_fields.hpp"
#include "tests/support/scratch.hpp"

#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <vector>

namespace kv {
namespace {

TEST(fill_block_fields, in_all_forms) {
  struct {
    std::string_view text, expected;
  } cases[] = {
      {"G0 X%1% (100%)", "G0 X6 (100%)"},
      {"%1F3.2%", "005.5"},
      {"%1f3.20%", "005.50"},
      {"%1F3,2%", "005.5"},
      {"%2F1.2% %2F1,2%", "12. 12"},
      {"%2I4%/%3I4%", "0012/-0003"},
      {"%3F2%", "-03.25"},
      {"%3F1,0%", "-3"},
      {"%4%", "0"},
      {"%1X2% %1%", "%1X2% %1%"},
      {"{2*3}", "6"},
      {"X{%2%/8,F1.3} Z{1+", "X1.5 Z0"},
      {"{10*10,F}", "100"},
      {"{", "{"},
      {"%", "%"},
      {"A%1", "A%1"},
      {"{1/0}{}", "0{}"},
  };
  const float values[] = {5.5f, 12, -3.25f};
  for (auto [text, expected] : cases) EXPECT_EQ(fill_block_fields(text, values), expected) << text;
}

constexpr std::string_view ini = R"([Geral]
Torno_01=Romi
Torno_02=Nardini
Torno_04=Unreachable
[Romi]
Tipo=3
Rotacoes=500,x,1200,3000
500=M41,12
1200=M42MANUAL
tope=A %1%\B\\C
tope_N=N
[Nardini]
Rotacoes=500,1200,600
500=1
600=3
)";

TEST(tlathe_settings, finds_ranges_and_blocks) {
  tscratch folder;
  tpath file = folder.file("lathe.ini", ini);
  EXPECT_EQ(lathe_load_sets(read_ini(file)), (std::vector<std::string>{"Romi", "Nardini"}));

  tlathe_settings romi(file, "Romi");
  EXPECT_EQ(romi.gears(), gears_by_program);
  auto codes = [](const tlathe_settings& set, int speed) {
    tspindle_range range = set.lathe_spindle_range(speed);
    return range.code_1 + "/" + range.code_2;
  };
  EXPECT_EQ(codes(romi, 500), "M41/12");
  EXPECT_EQ(codes(romi, 501), "M42MA/") << "five characters";
  EXPECT_EQ(codes(romi, 9000), "/") << "the highest range has no codes";

  tlathe_settings nardini(file, "Nardini");
  EXPECT_EQ(codes(nardini, 100), "1/500");
  EXPECT_EQ(codes(nardini, 801), "3/600") << "the next range is nearer";

  const float value[] = {7};
  for (auto [line, text] : {std::pair{0, "A 7\\B\\\\C"}, {1, "A 7"}, {2, "B"}, {3, ""}, {4, "C"}, {5, ""}, {99, ""}})
    EXPECT_EQ(romi.lathe_user_block_line("tope", tblock_use::any, line, value), text) << line;
  EXPECT_EQ(romi.lathe_user_block_line("tope", tblock_use::later, 1), "N");
  EXPECT_EQ(romi.lathe_user_block_line("tope", tblock_use::first, 1), "");
  EXPECT_EQ(codes(tlathe_settings(folder / "missing.ini", "Romi"), 100), "/");
}

}  // namespace
}  // namespace kv
