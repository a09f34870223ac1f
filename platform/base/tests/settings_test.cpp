#include "platform/base/settings.hpp"

#include "platform/base/codepage.hpp"
#include "tests/support/scratch.hpp"

#include <bit>
#include <csignal>
#include <gtest/gtest.h>
#include <limits>
#include <sys/resource.h>
#include <unistd.h>

namespace kv {
namespace {

using std::string_literals::operator""s;

constexpr auto user = tsettings_root::user;
constexpr auto machine = tsettings_root::machine;

// Settings of its own for each test.
class settings : public testing::Test {
 protected:
  settings() { setenv("KELVORANE_SETTINGS", place.folder().native().c_str(), 1); }
  ~settings() override { setenv("KELVORANE_SETTINGS", outer.c_str(), 1); }

  std::string outer = getenv("KELVORANE_SETTINGS");
  tscratch place;
  tpath user_file = place / "user/settings";
};

TEST_F(settings, every_real_comes_back_bit_for_bit) {
  for (double value : {0.0, -0.0, 1.0, 0.1, -2.5e-9, 1e22, 5e-324, std::numeric_limits<double>::max(),
                       std::numeric_limits<double>::infinity(), std::bit_cast<double>(0xFFF0123456789ABCull)}) {
    write_setting(user, "Cotas", "altura", tsetting(value));
    EXPECT_EQ(std::bit_cast<std::uint64_t>(read_setting(user, "Cotas", "altura").real().value()),
              std::bit_cast<std::uint64_t>(value))
        << value;
  }
}

TEST_F(settings, texts_and_paths_keep_every_byte) {
  std::string all;
  for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
  for (const std::string& text : {all, std::string(), std::string(" \"a = 5%41\" "), std::string("5")}) {
    write_setting(user, "Texto", "texto", tsetting(std::string_view(text)));
    write_setting(user, "Texto", "pasta", tsetting(tpath(text)));
    EXPECT_EQ(read_setting(user, "Texto", "texto").text(), text);
    EXPECT_EQ(read_setting(user, "Texto", "pasta").path(), tpath(text));
  }
}

TEST_F(settings, a_question_for_another_kind_answers_nothing) {
  EXPECT_FALSE(tsetting(1).real() || tsetting(1).text());
  EXPECT_FALSE(tsetting(1.0).number() || tsetting(1.0).text());
  EXPECT_FALSE(tsetting("1").number() || tsetting("1").real());
}

TEST_F(settings, names_ignore_letter_case_and_may_hold_anything) {
  write_setting(machine, "software\\Kelvorane", "Usuário"_t, tsetting("Ana"));
  EXPECT_EQ(read_setting(machine, "SOFTWARE\\kelvorane", "USUÁRIO"_t).text(), "Ana");

  write_setting(user, "Comunicacao\\a/b = #1% ", "x = /y ", tsetting(7));
  EXPECT_EQ(settings_subkeys(user, "comunicacao"), std::vector<std::string>{"a/b = #1% "});
  EXPECT_EQ(read_setting(user, "Comunicacao\\a/b = #1% ", "x = /y ").number(), 7);
}

TEST_F(settings, keys_below_one_are_listed_and_erased) {
  for (const char* key : {"A\\torno", "A\\Fresa\\x", "A\\fresa\\y", "A\\Eixo", "AB\\z", "A"})
    write_setting(user, key, "valor", tsetting(1));
  make_settings_key(user, "A\\vazia");
  EXPECT_EQ(settings_subkeys(user, "a"), (std::vector<std::string>{"Eixo", "Fresa", "torno", "vazia"}));
  EXPECT_EQ(settings_subkeys(user, ""), (std::vector<std::string>{"A", "AB"}));

  EXPECT_EQ(erase_settings_key(user, "a\\FRESA"), 0);
  EXPECT_EQ(settings_subkeys(user, "A"), (std::vector<std::string>{"Eixo", "torno", "vazia"}));
  EXPECT_EQ(erase_settings_key(user, "A"), 0);
  EXPECT_EQ(settings_subkeys(user, ""), std::vector<std::string>{"AB"});
}

// Each program also writes one value again and again, so that the file is tidied while others write to it.
TEST_F(settings, programs_that_write_at_once_lose_nothing) {
  constexpr int programs = 4, values = 800;
  std::vector<tother_program> running;
  for (int program = 0; program < programs; ++program)
    running.emplace_back([=] {
      std::string key = "PosProc\\post_" + std::to_string(program);
      int failed = 0;
      for (int i = 0; i < values; ++i) {
        failed |= write_setting(user, key, std::to_string(i % 40), tsetting(i));
        failed |= write_setting(user, "Ambiente", "idioma", tsetting(program * values + i));
        const tnamed_setting together[]{{key, "first", tsetting(i)}, {key, "second", tsetting(-i)}};
        failed |= write_user_settings(together);
      }
      return failed;
    });
  for (tother_program& program : running) EXPECT_EQ(program.result(), 0);
  for (int program = 0; program < programs; ++program) {
    std::string key = "PosProc\\post_" + std::to_string(program);
    for (int i = 0; i < 40; ++i) EXPECT_EQ(read_setting(user, key, std::to_string(i)).number(), values - 40 + i);
    EXPECT_EQ(read_setting(user, key, "first").number(), values - 1);
    EXPECT_EQ(read_setting(user, key, "second").number(), 1 - values);
  }
  EXPECT_LT(std::filesystem::file_size(user_file.native()), 150'000u);
}

TEST_F(settings, a_write_is_seen_by_a_program_that_has_read_before) {
  write_setting(user, "Ambiente", "idioma", tsetting(1));
  EXPECT_EQ(read_setting(user, "Ambiente", "idioma").number(), 1);
  tother_program([] { return write_setting(user, "Ambiente", "idioma", tsetting(2)); }).result();
  EXPECT_EQ(read_setting(user, "Ambiente", "idioma").number(), 2);
}

TEST_F(settings, damaged_lines_cost_only_themselves) {
  make_folder(user_file.folder());
  place.file("user/settings",
             "K/a = 1\r\nK/b = 1\nK/b = 2x\n\0\0\n= 3\n/\nK/c\n  K/d = \"by hand\" \n\xFF\xFE=\xFF\nK/e = 5"s);
  EXPECT_EQ(read_setting(user, "K", "a").number(), 1);
  EXPECT_EQ(read_setting(user, "K", "b").number(), 1);
  EXPECT_EQ(read_setting(user, "K", "d").text(), "by hand");
  EXPECT_EQ(write_setting(user, "K", "f", tsetting(6)), 0);
  EXPECT_EQ(read_setting(user, "K", "e").number(), 5);
  EXPECT_EQ(read_setting(user, "K", "f").number(), 6);
}

TEST_F(settings, what_may_not_go_to_the_machine_root_is_kept_for_this_user) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can give up its rights";
  write_setting(machine, "K", "Empresa", tsetting("Metal"));
  write_setting(machine, "K", "trabalho", tsetting("/old"));
  make_folder(user_file.folder());
  ASSERT_EQ(chown(user_file.folder().native().c_str(), 65534, 65534), 0);

  tother_program restricted([] {
    if (seteuid(65534) != 0) return 1;
    if (write_setting(machine, "K", "OpenglIni", tsetting(1)) != 0) return 3;
    if (write_setting(machine, "K", "trabalho", tsetting("/new")) != 0) return 4;
    if (read_setting(machine, "K", "OpenglIni").number() != 1) return 5;
    if (read_setting(machine, "K", "trabalho").text() != "/new") return 6;
    if (read_setting(machine, "K", "Empresa").text() != "Metal") return 7;
    if (!read_setting(user, "K", "OpenglIni").empty()) return 8;
    return erase_setting(machine, "K", "Empresa") == 5 ? 0 : 9;
  });
  EXPECT_EQ(restricted.result(), 0);

  // Once the machine root itself is written, that is what counts.
  EXPECT_EQ(read_setting(machine, "K", "OpenglIni").number(), 1);
  write_setting(machine, "K", "trabalho", tsetting("/old"));
  EXPECT_EQ(read_setting(machine, "K", "trabalho").text(), "/old");
}

TEST_F(settings, a_full_disk_leaves_the_file_as_it_was) {
  write_setting(user, "K", "a", tsetting(1));
  std::string before = bytes_of(user_file);
  tother_program full([&] {
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit{before.size() + 5, before.size() + 5};
    setrlimit(RLIMIT_FSIZE, &limit);
    if (write_setting(user, "K", "a", tsetting(12345)) != 101) return 1;
    return read_setting(user, "K", "a").number() == 1 ? 0 : 2;
  });
  EXPECT_EQ(full.result(), 0);
  EXPECT_EQ(bytes_of(user_file), before);
}

}  // namespace
}  // namespace kv
