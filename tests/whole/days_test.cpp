// The four days' work of the help's first pages, from an empty drawing up to the start of the post-processor.
#include "platform/base/process.hpp"
#include "tests/support/drive.hpp"

#include <gmock/gmock.h>

namespace kv {
namespace {

using testing::AllOf, testing::ContainsRegex, testing::HasSubstr, testing::Not, testing::StartsWith;

struct a_day : testing::Test {
  static std::string sample(const std::string& name) { return bytes_of(source_file("samples/" + name + ".drive")); }

  std::string work(const std::string& script) {
    const std::string printed = program.run(script);
    EXPECT_THAT(printed, AllOf(Not(HasSubstr("error")), Not(HasSubstr("grey"))));
    return printed;
  }

  // Watches the sequence for a while and chooses the machine by its name; answers that machine's program.
  std::string simulate_and_post(const std::string& drawing, const std::string& simulation, const std::string& machine,
                                const std::string& post) {
    EXPECT_THAT(work(steps("open " + drawing + ".kvr;command 304;answer " + simulation +
                           ";wait 1000;press 2;command 306;answer POS_PROC 101=\"" + machine + "\"")),
                AllOf(HasSubstr("dialog SIMCTRL"), HasSubstr(post + " \"./" + drawing + ".kvr\"")));
    EXPECT_EQ(run_program(built_file("tools/post_run"), {post, (program.folder() / (drawing + ".kvr")).native(), "1"}),
              0);
    return bytes_of(program.folder() / (drawing + ".000.cnc"));
  }

  tdrive program;
};

TEST_F(a_day, of_milling_begins_with_a_customers_dxf) {
  std::string script = sample("plate");
  script.insert(script.find("command 152"), steps("command 720;file plate.dxf;command 100;press 7;command 700;"
                                                  "file plate.dxf;answer LAYERSDXF;command 151"));
  work(script);
  EXPECT_THAT(simulate_and_post("plate", "SIMULFRE", "Fanuc-type milling, ISO, G05.1", "post_mill_04"),
              ContainsRegex("FACE.*POCKET.*SLOT.*G84.*OUTLINE.*G4[12].*M30"));
}

TEST_F(a_day, of_wire_edm_cuts_a_gear_and_relieves_it) {
  work(sample("gear_die"));
  EXPECT_THAT(simulate_and_post("gear_die", "SIMULERO", "ISO wire EDM, M15", "post_wedm_17"),
              ContainsRegex("LAND.*H1.*M01.*H2.*H3.*RELIEF.*G51 [^T]*T0.5 H4"));
}

TEST_F(a_day, of_turning_makes_a_shaft) {
  work(sample("shaft"));
  EXPECT_THAT(simulate_and_post("shaft", "SIMULTOR", "ISO lathe, one-block G76", "post_lathe_13"),
              ContainsRegex("G42.*G76.*M30"));
}

TEST_F(a_day, of_drawing_ends_on_paper_and_in_a_dxf) {
  work(sample("flange"));
  const std::string saved = work(steps("open flange.kvr;contents"));
  const std::string one_more = "open flange.kvr;command 2004;command 2025;answer TCIRC 100=0,0 102=9;";
  EXPECT_EQ(work(steps(one_more + "key ctrl+z;contents")), "dialog TCIRC\n" + saved);
  work(steps(
      "open flange.kvr;command 111;answer PRINT 100=\"Kelvorane PDF\";file flange.pdf;command 720;file flange.dxf"));
  EXPECT_THAT(bytes_of(program.folder() / "flange.pdf"), StartsWith("%PDF"));
  EXPECT_THAT(bytes_of(program.folder() / "flange.dxf"),
              AllOf(HasSubstr("CIRCLE"), HasSubstr("ARC"), HasSubstr("EOF")));
}

}  // namespace
}  // namespace kv
