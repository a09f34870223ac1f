// Whole stretches of an operator's work, from an empty drawing on and across several starts.
#include "shell/construction/tests/scripts.hpp"

namespace kv {
namespace {

// One element each inside, across and outside the box from -20,-20 to 20,20.
const std::string drawing = typed_circle("0,0", "5") + typed_line("10,10", "40,10") + typed_point("-60,0");

std::string selected_after(const std::string& script) {
  std::string kinds;
  const std::string output = output_of(drawing + steps("command 151;" + script + ";elements 1"));
  const std::regex selected("(\\w+) [^\n]* selected");
  for (std::sregex_iterator at(output.begin(), output.end(), selected), end; at != end; ++at)
    kinds += (*at)[1].str() + " ";
  return kinds;
}

TEST(working_day, selects_by_box_and_by_kind) {
  const std::string box = ";click -20 -20;click 20 20";
  EXPECT_EQ(selected_after("command 153" + box), "trcir ");
  EXPECT_EQ(selected_after("command 154" + box), "trpon ");
  EXPECT_EQ(selected_after("command 155" + box), "trcir sgret ");
  EXPECT_EQ(selected_after("command 156" + box), "sgret trpon ");
  EXPECT_EQ(selected_after("command 158;command 161;command 157"), "sgret ");
}

TEST(working_day, the_menus_follow_the_drawing_and_the_mode) {
  EXPECT_EQ(output_of("menu 100 102 113 151 250 138\n" + drawing +
                      steps("command 151;menu 102 113 158 160 161 162 226 250;command 152;command 137;menu 226 138;"
                            "command 124;menu 2001 2028 100;click 0 0 right;menu 2001")),
            steps("menu 100 on;menu 102 grey;menu 113 on;menu 151 grey;menu 250 grey;menu 138 grey;"
                  "menu 102 on;menu 113 grey;menu 158 on;menu 160 grey;menu 161 on;menu 162 grey;menu 226 grey;"
                  "menu 250 on;menu 226 on;menu 138 on;menu 2001 grey;menu 2028 grey;menu 100 on;menu 2001 on"));
}

TEST(working_day, moves_the_view_and_finds_back) {
  EXPECT_EQ(output_of(drawing + steps("command 137;command 121;view;command 125;answer JANELA 100=40,-40 102=0,60;view;"
                                      "command 122;click 10 10;view;command 127;view;command 138;view")),
            steps("view -400 400 -300 300 0.5000;dialog JANELA;view -40 40 0 60 5;view -30 50 -20 40 5;"
                  "view -40 40 0 60 5;view -200 200 -150 150 1"));
}

TEST(working_day, saves_fails_to_save_and_goes_on_at_the_next_start) {
  tdrive program;
  const std::string question = R"(question "Confirmation" "The drawing was changed. Save the changes?")";
  EXPECT_EQ(in_short(program.run(drawing + steps("command 100;press 6;press 2;menu 102;command 102;file A.kvr;caption;"
                                                 "save B.kvr;command 100;menu 102"))),
            steps(question + R"(;dialog FILE "";menu 102 on;dialog FILE "";caption "Kelvorane - [./A.kvr]";)"
                             R"(dialog FILE "A.kvr";menu 102 grey)"));

  tfile held;
  ASSERT_EQ(held.open(program.folder() / "B.kvr", topen::read_write), 0);
  EXPECT_EQ(
      in_short(program.run(steps("command 502;caption;command 152;save B.kvr;caption;wait 59000;command 100;press 2"),
                           {"Ambiente/auto=1", "Ambiente/intervalo=1"})),
      steps(R"(caption "Kelvorane - [./A.kvr]";dialog FILE "A.kvr";error 5;caption "Kelvorane - [./A.kvr]";)" +
            question));
  EXPECT_FALSE(file_exists(program.folder() / "A.aut"));

  EXPECT_EQ(in_short(program.run(steps("command 501;command 152;wait 61000;command 100;press 7"))), steps(question));
  EXPECT_TRUE(file_exists(program.folder() / "A.aut"));
}

}  // namespace
}  // namespace kv
