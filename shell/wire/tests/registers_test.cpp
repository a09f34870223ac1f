// What an operator hears where he gives two offsets the same index.
#include "shell/milling/tests/scripts.hpp"

#include <string>

namespace kv {
namespace {

using namespace milling_scripts;

// An opening, cut with the example for so many passes.
std::string opening(int x, const std::string& name, const std::string& example, const std::string& indexes = "") {
  return "command 151;click " + std::to_string(x + 8) +
         " 10 shift;command 4001;answer FIO2D 104=20,0 106=0 107=" + name + " 100=" + std::to_string(x) +
         ",0;command 4006;set 170=\"Example " + example + "\";press 171;answer FIOTECNO 153=1 " + indexes + ";";
}

enum tsequence_of { two_cuts = 1, passes_alike, a_wall, own_indexes };

struct drawn_offsets : testing::Test {
  drawn_offsets() {
    std::string script;
    for (int x = -80; x <= 80; x += 40)
      script += rectangle(std::to_string(x - 10) + ",-10", std::to_string(x + 10) + ",10");
    script += as_paths + opening(-80, "Die", "3 passes") + opening(-40, "Other", "2 passes") +
              opening(0, "Alike", "3 passes", "107=1 111=1") + opening(40, "Wall", "3 passes") +
              opening(80, "Hole", "1 pass", "103=4") +
              "command 151;command 167;set 102=Wall;press 112;press 1;command 4007;click 30 2;"
              "set 121=0.27 122=0.2 123=0.18;press 1;command 151;save plate.kvr;command 301;set 123=0;";
    for (const std::string machinings : {"1|2", "3", "4", "1|5"})
      script += "set 100=S" + machinings + ";press 110;set 102=" + machinings + ";press 112;";
    EXPECT_THAT(program.run(steps(script + "press 1;")), Not(HasSubstr("error")));
  }

  // The numbers of the messages behind the program.
  std::string told(const std::string& machine, tsequence_of sequence, const std::string& options = "") const {
    const tpath messages = program.folder() / "messages";
    const std::string command = "post_run " + machine + " " + (program.folder() / "plate.kvr").native() + " " +
                                std::to_string(sequence) + options + " > " + messages.native();
    EXPECT_EQ(std::system(command.c_str()), 0);
    return bytes_of(messages);
  }

  tdrive program;
};

TEST_F(drawn_offsets, need_an_index_each_or_a_program_that_tells_them) {
  for (const std::string machine : {"post_wedm_24", "post_wedm_26"})
    for (const tsequence_of sequence : {two_cuts, passes_alike, a_wall})
      EXPECT_THAT(told(machine, sequence), HasSubstr("324")) << machine << sequence;
  EXPECT_EQ(told("post_wedm_17", a_wall), "324\n");
  EXPECT_EQ(told("post_wedm_17", a_wall, " 124=1 125=1"), "");
  for (const std::string machine : {"post_wedm_17", "post_wedm_24", "post_wedm_26"})
    EXPECT_EQ(told(machine, own_indexes), "") << machine;
}

}  // namespace
}  // namespace kv
