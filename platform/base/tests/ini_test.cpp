#include "platform/base/ini.hpp"

#include "platform/base/codepage.hpp"
#include "tests/support/scratch.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

using tlines = std::vector<std::string>;

constexpr std::string_view machine =
    "lost=1\r\n"
    "; Tornos\r\n"
    "[Geral]\r\n"
    "Torno_01 = \" A \" \r\n"
    ";Torno_01=comment\r\n"
    "torno_01=second\r\n"
    "empty=\r\n"
    "no value\r\n"
    "rosca=1/4\"\r\n"
    "\r\n"
    " [ROTAÇÕES] \r\n"
    "1200= 12x\r\n"
    "[geral]\r\n"
    "hidden=1"_t;

TEST(ini, reads_values) {
  tini ini(machine);
  struct {
    std::string_view section, key, value;
  } cases[] = {
      {"GERAL", "TORNO_01", " A "},     {"Geral", "rosca", "1/4\""},    {"Geral", "empty", ""},
      {"Geral", "no value", "missing"}, {"Geral", "hidden", "missing"}, {"Geral", "1200", "missing"},
      {"rotações"_t, "1200", "12x"},    {"", "lost", "missing"},
  };
  for (const auto& c : cases) EXPECT_EQ(ini.text(c.section, c.key, "missing"), c.value) << c.key;
  EXPECT_EQ(ini.number("rotações"_t, "1200", 7), 12);
  EXPECT_EQ(ini.number("Geral", "rosca", 7), 1);
  EXPECT_EQ(ini.number("Geral", "Torno_01", 7), 0);
  EXPECT_EQ(ini.number("Geral", "empty", 7), 7);
  EXPECT_EQ(ini.sections(), (tlines{"Geral", std::string("ROTAÇÕES"_t), "geral"}));
  EXPECT_EQ(ini.lines("geral"), (tlines{"Torno_01 = \" A \"", "torno_01=second", "empty=", "no value", "rosca=1/4\""}));
  EXPECT_EQ(ini.bytes(), machine);
}

TEST(ini, a_change_leaves_the_rest_of_the_file) {
  struct {
    std::function<void(tini&)> change;
    std::string_view before, after;
  } cases[] = {
      {[](tini& i) { i.set("A", "X", "2"); }, "[a]\n x = 1 \n\n[b]", "[a]\n x = 2 \n\n[b]"},
      {[](tini& i) { i.set("a", "x", "2"); }, "[a]\r\nx=\r\nx=1", "[a]\r\nx=2\r\nx=1"},
      {[](tini& i) { i.set("a", "y", "2"); }, "[a]\n;\n\n\n[b]\ny=1", "[a]\n;\ny=2\n\n\n[b]\ny=1"},
      {[](tini& i) { i.set("b", "y", "2"); }, "[a]\r\nx=1", "[a]\r\nx=1\r\n[b]\r\ny=2\r\n"},
      {[](tini& i) { i.set("b", "y", "2"); }, "", "[b]\r\ny=2\r\n"},
      {[](tini& i) { i.set("a", "x", "1\r\n[b]"); }, "[a]\n", "[a]\nx=1  [b]\n"},
      {[](tini& i) { i.set("a\n[b]", "x", "1"); }, "", "[a [b]]\r\nx=1\r\n"},
      {[](tini& i) { i.erase("a", "x"); }, "[a]\nx=1\nx=2\n", "[a]\nx=2\n"},
      {[](tini& i) { i.erase("a", "y"); }, "[a]\nx=1\n[b]\ny=1\n", "[a]\nx=1\n[b]\ny=1\n"},
      {[](tini& i) {
         i.set_lines("a", {"y=2", "z=3"});
       },
       "[a]\nx=1\n;\n\n[b]\n", "[a]\ny=2\nz=3\n\n[b]\n"},
      {[](tini& i) { i.set_lines("c", {"y=2"}); }, "[a]\nx=1\n", "[a]\nx=1\n[c]\ny=2\n"},
      {[](tini& i) { i.erase_section("a"); }, ";\n[a]\nx=1\n\n[b]\n", ";\n[b]\n"},
      {[](tini& i) { i.erase_section(""); }, "[a]\n[]\nx=1\n[b]\n", "[a]\n[b]\n"},
  };
  for (const auto& c : cases) {
    tini ini(c.before);
    c.change(ini);
    EXPECT_EQ(ini.bytes(), c.after);
  }
}

TEST(ini, a_value_reads_back_as_it_was_written) {
  for (std::string_view value : {"", " x ", "\"x\"", "'", "\"", "a=b;c", "\" x", "Rotações\t"}) {
    tini ini;
    ini.set("a", "x", value);
    EXPECT_EQ(tini(ini.bytes()).text("a", "x", "missing"), value);
  }
}

TEST(ini, programs_change_one_file_without_losing_anything) {
  tscratch scratch;
  scratch.file("Tecno.ero", "; ours\r\n");
  tpath path = scratch / "tecno.ERO";
  auto write = [&](std::string section) {
    int result = 0;
    for (int i = 0; i < 30; ++i)
      result |=
          change_ini(path, [&](tini& ini) { ini.set(section, "n", std::to_string(ini.number(section, "n") + 1)); });
    return result;
  };
  tother_program other([&] { return write("a"); });
  EXPECT_EQ(write("b"), 0);
  EXPECT_EQ(other.result(), 0);
  tini ini = read_ini(path);
  EXPECT_EQ(ini.number("a", "n") + ini.number("b", "n"), 60);
  EXPECT_TRUE(ini.bytes().starts_with("; ours\r\n"));
  EXPECT_EQ(change_ini(scratch / "none/x.ini", [](tini& i) { i.set("a", "x", "1"); }), 2);
  EXPECT_EQ(read_ini(scratch / "none/x.ini").sections(), tlines{});
}

}  // namespace
}  // namespace kv
