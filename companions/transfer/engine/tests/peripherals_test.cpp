#include "companions/transfer/engine/peripherals.hpp"

#include "platform/base/settings.hpp"
#include "tests/support/scratch.hpp"

namespace kv {
namespace {

int stored(const std::string& key, std::string_view value) {
  return read_setting(tsettings_root::machine, std::string(settings_base) + key, value).number().value_or(-1);
}

TEST(peripherals, keep_every_setting_under_its_name_and_each_mode_its_own) {
  tperipherals serial(ttransfer_mode::serial), tape(ttransfer_mode::tape);
  tperipheral_settings settings{
      tcp_ip,           true, false,      true, 6, 2, tstop_bits::two, 200, tparity::odd, ttape_code::eia,
      thandshake::none, '%',  "10.0.0.7", 65000};
  for (const auto& [flow, kind, lines] : {std::tuple{thandshake::none, 0, -1},
                                          {thandshake::xon, 2, -1},
                                          {thandshake::hard_cts, 1, 1},
                                          {thandshake::hard_dsr, 1, 2}}) {
    settings.flow = flow;
    ASSERT_EQ(serial.save("Mill 1/2", settings), 0);
    EXPECT_EQ(serial.load("MILL 1/2"), settings);
    EXPECT_EQ(stored("\\Comunicacao\\Mill 1/2", "handshake"), kind);
    EXPECT_EQ(stored("\\Comunicacao\\Mill 1/2", "transmissao"), lines);
  }
  EXPECT_EQ(stored("\\Comunicacao\\Mill 1/2", "Caractere final"), '%');
  EXPECT_EQ(serial.last_used(), "Mill 1/2");
  EXPECT_EQ(tape.load("Mill 1/2"), tperipheral_settings());
  EXPECT_EQ(serial.save("a\\b", settings), 256);
  EXPECT_EQ(serial.names(), std::vector<std::string>{"Mill 1/2"});
  EXPECT_EQ(serial.remove("Mill 1/2"), 0);
  EXPECT_TRUE(serial.names().empty() && serial.last_used().empty());
}

TEST(peripherals, of_an_ordinary_user_are_his_own_and_those_of_the_administrator_stay) {
  if (geteuid() != 0) GTEST_SKIP() << "needs two users";
  const tscratch settings;
  make_folder(settings / "user");
  chmod((settings / "user").native().c_str(), 0777);
  tperipherals list(ttransfer_mode::tape);
  const auto as_user = [&](uid_t user, const std::function<bool()>& work) {
    return tother_program([&] {
             setenv("KELVORANE_SETTINGS", settings.folder().native().c_str(), 1);
             return seteuid(user) == 0 && work();
           }).result() == 1;
  };
  EXPECT_TRUE(as_user(0, [&] { return list.save("Shared", {.port = 1}) == 0; }));
  EXPECT_TRUE(as_user(65534, [&] { return list.save("Own", {}) == 0 && list.save("Shared", {.port = 2}) == 0; }));
  EXPECT_TRUE(as_user(65534, [&] { return list.remove("Shared") == 254 && list.load("Shared").port == 2; }));
  EXPECT_TRUE(as_user(65534, [&] { return list.remove("Own") == 0 && list.names().size() == 1; }));
}

}  // namespace
}  // namespace kv
