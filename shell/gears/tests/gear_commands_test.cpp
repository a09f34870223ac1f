#include "tests/support/drive.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

TEST(gear_command, edits_a_saved_gear_with_all_its_values_and_undo_brings_the_old_one_back) {
  tdrive program;
  const std::string made =
      program.run(steps("command 2057;set 100=2 101=30 103=10,5;press 115;answer ENGMEDW 100=21.9 101=4;press 111;"
                        "answer ENGRAIO 100=0.3 101=0.5;press 1;objects;save gear.kvr"));
  EXPECT_TRUE(holds(made, "object 2 id=2 type=tt_traj")) << made;
  EXPECT_EQ(program.run(steps("open gear.kvr;command 2057;read 100 101 103;press 112;read 100;press 2;"
                              "press 111;read 100 101;press 2;press 115;read 100 101;press 2;press 2")),
            steps(R"(dialog ENGREN;read 100 "2.000";read 101 "30";read 103 "10.000,5.000";dialog ENGFATOR;)"
                  R"(read 100 "0.289";dialog ENGRAIO;read 100 "0.300";read 101 "0.500";dialog ENGMEDW;)"
                  R"(read 100 "21.900";read 101 "4")"));
  const std::string edited =
      program.run(steps("open gear.kvr;command 2057;set 101=31;press 117;press 6;press 1;objects;echo undone;"
                        "command 250;objects"));
  const std::string before = edited.substr(0, edited.find("undone")), after = edited.substr(before.size());
  EXPECT_TRUE(!holds(before, " id=2 ") && holds(before, "object 2") && !holds(before, "object 3")) << edited;
  EXPECT_TRUE(holds(after, "object 2 id=2 ") && !holds(after, "object 3")) << edited;
}

TEST(gear_command, refuses_a_measurement_that_no_gear_has_and_copies_its_data) {
  const std::string out =
      tdrive().run(steps("command 2057;set 100=2;press 114;answer ENGROLE 100=30 101=3;press 2;press 116;press 140;"
                         "clipboard;press 1;press 2"));
  EXPECT_TRUE(holds(out, "dialog ENGROLE\nerror 256\ndialog ENGDADOS\n")) << out;
  for (const char* line : {"Module: 2.000\\n", "Diameter (Base): 37.588\\n", "Angular Width (Primitive): 9.000\\n",
                           "Diameter (Internal): 35.000\\n", "Correction Factor: 0.000\\n\""})
    EXPECT_TRUE(holds(out, line)) << line << out;
}

TEST(gear_command, a_confirmed_gear_keeps_the_digits_that_were_not_shown) {
  const std::string out = tdrive().run(
      steps("command 2057;set 100=25.4/12 101=60;press 1;contents;echo again;command 2057;read 100;press 1;contents"));
  const std::size_t again = out.find("again\n");
  const auto gear = [&](std::size_t from) {
    const std::size_t at = out.find(" tt_traj ", from);
    return out.substr(at, out.find('\n', at) - at);
  };
  EXPECT_TRUE(holds(out.substr(again), "read 100 \"2.117\"")) << out;
  EXPECT_EQ(gear(again), gear(0));
}

TEST(rack_command, draws_a_rack_or_tells_why_not) {
  const std::string out =
      tdrive().run(steps("command 2065;answer CREMALHEIRA 104=0.25;command 2065;answer CREMALHEIRA 101=5;objects"));
  EXPECT_TRUE(holds(out, "error 401\n") && holds(out, "elements=19 selected=19 \"Cremalheira\"")) << out;
}

}  // namespace
}  // namespace kv
