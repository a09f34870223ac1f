// Milled on a lathe: what an operator draws on a shaft is cut with a driven tool.
#include "post/mill_turn/tests/driven_control.hpp"
#include "shell/milling/tests/scripts.hpp"

namespace kv::milling_scripts {
namespace {

// Two keyways along a shaft of 40, a quarter of a turn apart, each behind its security planes.
std::string keyways(const std::string& planes, const std::string& other_planes) {
  const auto line = [](const std::string& start, const std::string& end) {
    return "command 2002;command 2025;answer TRETA 100=" + start + ",0 104=1 102=" + end + ",0;";
  };
  const auto slot = [](const std::string& place, const std::string& name) {
    return "command 151;click " + place +
           " 0 shift;command 3002;press 199;answer FREBIB 113=\"END D6\";answer FRECANAL 107=20,17 100=" + name + ";";
  };
  const auto turned = [](const std::string& angle, const std::string& name) {
    return "set 103=7;press 115;answer SEQ_PROT 100=" + angle + ";set 102=05-" + name + ";press 112;";
  };
  const std::string drawn =
      line("-10", "-25") + line("-80", "-95") + as_paths + slot("-15", "OP0") + slot("-85", "OP1");
  return drawn + "command 151;save part.kvr;command 301;set 100=Part;press 110;press 121;" +
         "set 101=2;press 114;answer SEQ_PS 100=" + planes + ";" + turned("90", "OP0") +
         "set 103=2;press 115;answer SEQ_PS 100=" + other_planes + ";" + turned("180", "OP1") + "press 1;command 102";
}

// Whatever the higher planes are for, such as a collar, may stand between the keyways.
TEST(a_driven_tool, passes_between_two_keyways_at_the_higher_of_their_planes) {
  constexpr struct {
    const char *name, *options, *first_movement_in_z;
    tsurface surface;
  } lathes[] = {{"post_lathe_01", "", "122=1", tsurface::round},
                {"post_lathe_03", "", "122=1", tsurface::round},
                {"post_lathe_05", "", "122=1", tsurface::round},
                {"post_lathe_07", "122=1 ", "123=1", tsurface::vertical_tool}};
  for (const auto& [first, second] : {std::pair{"50,45", "90,85"}, {"90,85", "50,45"}}) {
    tdrive program;
    EXPECT_THAT(program.run(steps(keyways(first, second))), Not(HasSubstr("error")));
    for (const auto& lathe : lathes)
      for (const char* in_z : {"", lathe.first_movement_in_z}) {
        const std::string written = program_of(program, "part", lathe.name, std::string(lathe.options) + in_z);
        const tdriven_control control(written, {lathe.surface});
        EXPECT_NEAR(lowest_way(control.steps, 1), 90, 0.01) << lathe.name << " " << in_z << "\n" << written;
      }
  }
}

}  // namespace
}  // namespace kv::milling_scripts
