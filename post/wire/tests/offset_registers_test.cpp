// Where an offset register stands for two offsets, the program tells both, or the operator gets a message.
#include "common/text/format.hpp"
#include "post/wire/tests/dialect_cases.hpp"

#include <vector>

namespace kv {
namespace {

struct toffset {
  int number;
  double value, of_second_wall = 0;  // 0 = the same
};

// An opening cut in some passes.
std::string opening(int x, const std::vector<toffset>& passes) {
  const auto from = [&](int from_x, int from_y, int to_x, int to_y) {
    return "line from=" + int_to_str(x + from_x) + "," + int_to_str(from_y) + " to=" + int_to_str(x + to_x) + "," +
           int_to_str(to_y);
  };
  const std::string count = " count=" + int_to_str(std::ssize(passes)), lead = " lead=yes feed=3 technology=";
  std::string job = "operation text=X" + int_to_str(x) + "\nheights height=0 second=30 closure=1\n";
  for (int number = 1; const auto& [offset, value, of_second_wall] : passes) {
    const std::string technology = int_to_str(number);
    const auto side = [&, offset = offset](double drawn) {
      return " side=left register=" + int_to_str(offset) + " offset=" + real_to_str(drawn, 3) +
             " feed=3 technology=" + technology + "\n";
    };
    job += "pass number=" + technology + count + side(value) + from(0, 0, 5, 0) + lead + technology + "\n" +
           from(5, 0, 5, 8) + side(value) + from(5, 8, -5, 8) + side(of_second_wall != 0 ? of_second_wall : value) +
           from(-5, 8, -5, 0) + side(value) + from(-5, 0, 0, 0) + lead + technology + "\n";
    ++number;
  }
  return job + "end\n";
}

const std::string start = "reference at=0,0\n", die = opening(0, {{1, 0.22}, {2, 0.15}, {3, 0.13}});
const std::string two_cuts = start + die + opening(40, {{1, 0.2}, {2, 0.135}}),
                  two_passes = start + opening(0, {{1, 0.22}, {1, 0.15}}),
                  a_wall = start + opening(0, {{1, 0.22, 0.27}, {2, 0.15, 0.2}}),
                  own_indexes = start + die + opening(40, {{4, 0.165}});

// The messages behind a program, or instead of one.
std::string told(const tpost_test& post, const std::string& job) {
  const tpost_result result = post.run("sequence text=S machine=wire\n" + job);
  if (result.error != 0) return int_to_str(result.error);
  std::string all;
  for (const auto& [warning, name] : result.warnings) all += int_to_str(warning) + " " + name + ";";
  return all;
}

struct tregister_case {
  std::string_view machine;
  tcontrol_values controls = {};
};

TEST(offset_registers, stand_for_one_offset_where_the_program_tells_none) {
  const tregister_case cases[] = {{"post_wedm_02"}, {"post_wedm_03"}, {"post_wedm_03", {{127, "1"}, {134, "1"}}},
                                  {"post_wedm_04"}, {"post_wedm_05"}, {"post_wedm_06"},
                                  {"post_wedm_07"}, {"post_wedm_10"}, {"post_wedm_11"},
                                  {"post_wedm_12"}, {"post_wedm_13"}, {"post_wedm_14"},
                                  {"post_wedm_15"}, {"post_wedm_17"}, {"post_wedm_17", {{123, "1"}}},
                                  {"post_wedm_18"}, {"post_wedm_20"}, {"post_wedm_16", {{129, "1"}}},
                                  {"post_wedm_21"}, {"post_wedm_23"}, {"post_wedm_24"},
                                  {"post_wedm_25"}, {"post_wedm_26"}, {"post_wedm_28"}};
  for (const auto& [machine, controls] : cases) {
    SCOPED_TRACE(machine);
    const tpost_test post{.machine = machine, .controls = controls};
    for (const std::string* job : {&two_cuts, &two_passes, &a_wall})
      EXPECT_NE(told(post, *job).find("324"), std::string::npos) << *job;
    EXPECT_EQ(told(post, own_indexes), "");
  }
}

TEST(offset_registers, may_change_where_the_program_tells_their_values) {
  const tregister_case cases[] = {{"post_wedm_03", {{121, "1"}}},
                                  {"post_wedm_04", {{126, "1"}}},
                                  {"post_wedm_06", {{121, "1"}}},
                                  {"post_wedm_07", {{121, "1"}}},
                                  {"post_wedm_12", {{124, "1"}}},
                                  {"post_wedm_13", {{124, "1"}}},
                                  {"post_wedm_17", {{124, "1"}, {125, "1"}}},
                                  {"post_wedm_18", {{124, "1"}, {125, "1"}}}};
  for (const auto& [machine, controls] : cases)
    for (const std::string* job : {&two_cuts, &two_passes, &a_wall})
      EXPECT_EQ(told({.machine = machine, .controls = controls}, *job), "") << machine;
}

// These hear a value with the word that calls another register, or in front of the whole operation.
TEST(offset_registers, may_change_between_operations_where_walls_have_no_values_of_their_own) {
  const tregister_case cases[] = {{"post_wedm_10", {{125, "1"}}},
                                  {"post_wedm_11", {{125, "1"}}},
                                  {"post_wedm_14", {{121, "1"}}},
                                  {"post_wedm_15", {{127, "1"}}},
                                  {"post_wedm_03", {{121, "1"}, {127, "1"}}},
                                  {"post_wedm_06", {{121, "1"}, {125, "1"}}},
                                  {"post_wedm_03", {{121, "1"}, {127, "1"}, {134, "1"}}}};
  for (const auto& [machine, controls] : cases) {
    const tpost_test post{.machine = machine, .controls = controls};
    EXPECT_EQ(told(post, two_cuts), "") << machine;
    EXPECT_EQ(told(post, a_wall), "324 X0;") << machine;
  }
}

// A control keeps the register that is on, and runs a single pass with register 0.
TEST(offset_registers, are_looked_at_where_no_word_calls_them) {
  const std::string behind_three = start + die + opening(40, {{3, 0.2}});
  EXPECT_EQ(told({.machine = "post_wedm_28"}, behind_three), "324 X40;");
  EXPECT_EQ(told({.machine = "post_wedm_26"}, behind_three), "");
}

// The registers count the passes, unless a pass or a wall calls another one.
TEST(offset_registers, have_their_values_in_the_table_of_their_technology) {
  const tpost_test post{.machine = "post_wedm_03", .controls = {{121, "1"}, {127, "1"}, {134, "1"}}};
  const auto table = [&](const std::string& other) {
    const std::string program = readable(post.run("sequence text=S machine=wire\n" + start + die + other).program);
    const std::size_t begin = program.find("M<2>");
    return program.substr(begin, program.find("(---") - begin);
  };
  EXPECT_EQ(table(opening(40, {{4, 0.165}})), "M<2> ;\nH000=0.0000 ;\nH001=0.1650 ;\nH004=0.1650 ;\n");
  EXPECT_EQ(table(opening(40, {{2, 0.2}, {1, 0.135}})), "M<2> ;\nH000=0.0000 ;\nH001=0.1350 ;\nH002=0.2000 ;\n");
  // Two operations share it.
  EXPECT_EQ(table(opening(40, {{4, 0.165}}) + opening(80, {{12, 0.165}})),
            "M<2> ;\nH000=0.0000 ;\nH001=0.1650 ;\nH004=0.1650 ;\nH012=0.1650 ;\n");
}

}  // namespace
}  // namespace kv
