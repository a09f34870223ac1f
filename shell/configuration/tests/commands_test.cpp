#include "tests/support/drive.hpp"

namespace kv {
namespace {

struct configuration_commands : testing::Test {
  void expect(const std::string& script, const std::string& output, const std::vector<std::string>& settings = {}) {
    EXPECT_EQ(program.run(steps(script), settings), steps(output)) << script;
  }
  tdrive program;
};

TEST_F(configuration_commands, environment_changes_language_and_units_at_once) {
  expect(
      "command 400;read 121 130 131 141;answer CFGAMBIENTE 103=0.2;"
      "answer CFGAMBIENTE 103=0.01 111=1 141=2 131=4;label 100;move 127 0;status",
      "dialog CFGAMBIENTE;read 121 \"5\" disabled;read 130 6 \"6\";read 131 2 \"English\";read 141 5 \"5\";error 256;"
      "label 100 \"Nouveau\";status \"5.00:0.00\" \"1.0000\" \"Libre\" \"\"");
  expect("label 100;command 400;read 103 111;press 2",
         "label 100 \"Nouveau\";dialog CFGAMBIENTE;read 103 \"0.010\";read 111 1");
}

TEST_F(configuration_commands, dimensions_are_entered_in_the_display_unit) {
  expect("command 402;read 100 103 130;answer CFGCOTAS 100=0.5 103=\"0\"",
         "dialog CFGCOTAS;read 100 \"0.15748\";read 103 4 \"3\";read 130 2 \"din\"", {"Ambiente/linear=1"});
  expect("command 402;read 100 103;press 2", "dialog CFGCOTAS;read 100 \"12.700\";read 103 1 \"0\"",
         {"Ambiente/linear=0"});
}

TEST_F(configuration_commands, colours_are_listed_and_mixed) {
  expect("command 403;set 100=30;read 100;set 100=5;read 100 101 104;set 102=128;read 105;press 1",
         "dialog CFGSCRCOR;read 100 30 \"Paths with Associated Profile\";read 100 5 \"Absolute Origin(X)\";"
         "read 101 255;read 104 \"100\";read 105 \"50\"");
  expect("command 403;set 100=5 101=0;press 2;command 403;set 100=5;read 101 102;press 2",
         "dialog CFGSCRCOR;dialog CFGSCRCOR;read 101 255;read 102 128");
  expect("command 404;read 100;set 100=2;read 101;set 100=29;read 100;press 2",
         "dialog CFGPRNCOR;read 100 1 \"Highlighted Elements\";read 101 191;"
         "read 100 29 \"Paths with Associated Profile\"");
}

TEST_F(configuration_commands, proportion_takes_only_two_positive_whole_numbers) {
  for (const char* wrong : {"100=0", "100=-90", "101=8.5"})
    program.run(steps(std::string("command 405;answer CFGPROPORCAO 100=50 101=50 ") + wrong));
  expect("command 405;read 100 101;answer CFGPROPORCAO 100=90 101=60",
         "dialog CFGPROPORCAO;read 100 \"120\";read 101 \"80\"");
  expect("view", "view -150.0000 150.0000 -112.5000 112.5000 1.0000");
}

TEST_F(configuration_commands, lighting_is_restored_unless_confirmed) {
  expect("command 408;set 100=70 110=200;read 101;press 2;command 408;read 100 110;answer CFGILUM 102=35",
         "dialog CFGILUM;read 101 \"70%\";dialog CFGILUM;read 100 20;read 110 180");
  expect("command 408;read 103;press 2", "dialog CFGILUM;read 103 \"35%\"");
}

TEST_F(configuration_commands, options_are_kept) {
  expect(
      "command 407;read 100 105 106;answer CFGPOS 102=1 106=1;command 409;answer CFGOPENGL 101=1 106=1;"
      "command 410;answer CFGBUTMSE 100=1;command 411;answer CFGTRAJET 101=1",
      "dialog CFGPOS;read 100 1;read 105 1;read 106 0;dialog CFGOPENGL;"
      "message \"Attention\" \"The OpenGL options take effect the next time the program is started.\";"
      "dialog CFGBUTMSE;dialog CFGTRAJET");
  expect(
      "command 407;read 102 106;press 2;command 409;read 100 106;press 2;command 410;read 100;press 2;"
      "command 411;read 101;press 2",
      "dialog CFGPOS;read 102 1;read 106 1;dialog CFGOPENGL;read 100 1;read 106 1;dialog CFGBUTMSE;read 100 1;"
      "dialog CFGTRAJET;read 101 1");
}

TEST_F(configuration_commands, help_follows_the_mode) {
  expect(
      "command 900;command 901;command 124;command 901;command 902;command 910;read 100;press 1;command 115",
      "help 0;help 0;help 404;help 0;dialog SOBRE_KVR;read 100 \"Revision 080 - 07/10/2022\";start kelvo_vectorizer");
}

TEST_F(configuration_commands, help_knows_the_open_construction_and_what_a_click_is_for) {
  expect(
      "command 2004;command 901;command 2001;command 901;command 2028;command 222;command 901;click 0 0 right;"
      "command 7009;command 901;click 0 0 right;command 7001;command 901",
      "help 103;help 101;help 502;help 135;help 134");
}

}  // namespace
}  // namespace kv
