#pragma once
// Small jobs, and tables of the blocks that a mill must write for them.
#include "post/tests/support/post_program.hpp"

#include <algorithm>
#include <vector>

namespace kv::block_cases {

inline const std::string head = R"(
sequence text="x"
planes tool_change=150,100,120 approach=50 distance=2 retract=10
)";

// An operation of one pass that begins with a line to X10.
inline std::string path(std::string_view moves = "", std::string_view tool = "number=3 register=4 name=a") {
  return std::string(
             "levels top=0 bottom=-2\ntool speed=1200 diameter=10 plunge_feed=60 exit_feed=400 step=2 offset=5 ")
      .append(tool)
      .append("\nline from=0,0 to=10,0 feed=200\n")
      .append(moves)
      .append("\nend\n");
}

// A cycle at one hole; more records may follow.
inline std::string cycle(std::string_view step, std::string_view more = "") {
  return std::string("tool operation=cycle number=3 register=4 speed=-500 diameter=8 coolant=yes\ncycle feed=40 ")
      .append(step)
      .append("\nhole centre=5,6 radius=2 top=1 bottom=-9 pitch=1.5\n")
      .append(more)
      .append("\nend\n");
}

inline const std::string
    two_tools = path("", "number=3 register=4 coolant=yes name=a") + path("", "number=5 register=6 name=b"),
    stopped = path() + "stop\n" + path(),
    compensated = path("line from=10,0 to=10,5 side=left register=7 feed=200\nline from=10,5 to=0,5 feed=200"),
    ends_compensated = path("line from=10,0 to=10,5 side=right register=7 feed=200"),
    quarter = path("arc centre=10,5 start=-90 end=0 radius=5 feed=200"),
    half = path("arc centre=10,5 start=-90 end=90 radius=5 feed=200"),
    helix = path("helix centre=5,0 start=0 end=90 radius=5 pitch=-1 turns=2 feed=100"),
    space_line = path("space_line from=10,0,-2 to=10,0,-0.5"),
    ramp =
        "levels bottom=-4\ntool number=3 step=2 plunge_feed=60\nramp from=0,0,0 to=10,0,-1 feed=90\n"
        "line from=10,0 to=20,0 feed=9999\nline from=20,0 to=30,0 feed=200\nend",
    dwelling = cycle("kind=drill dwell=0.5"), pecking = cycle("kind=drill largest_peck=3 smallest_peck=2"),
    tapping = cycle("kind=tap"), left_tap = cycle("kind=tap reverse=yes full_retract=yes"),
    boring_down = cycle("kind=bore feed_down=yes"), boring_up = cycle("kind=bore feed_up=yes"),
    two_cycles =
        cycle("kind=drill", "cycle kind=drill feed=40\nhole centre=5,16 bottom=-7\nhole centre=8,16 bottom=-7");

inline std::string name_of(int machine) {
  return std::string(machine < 10 ? "post_mill_0" : "post_mill_") + std::to_string(machine);
}

inline tpost_result run(int machine, const std::vector<int>& on, const std::string& job,
                        tcontrol_values controls = {}) {
  for (int id : on) controls[id] = "1";
  std::string name = name_of(machine);
  return tpost_test{.machine = name, .controls = controls}.run(head + job);
}

// With "|" before and behind every block.
inline std::string blocks_of(const tpost_result& result) {
  EXPECT_EQ(result.error, 0);
  std::string text = "|" + readable(result.program);
  std::ranges::replace(text, '\n', '|');
  return text;
}

struct tcase {
  int machine;
  std::vector<int> on;
  std::string job;
  std::string_view holds;  // "^" is the program's start, "$" alone at the end its end
  tcontrol_values controls = {};
};

inline void expect_blocks(std::initializer_list<tcase> cases) {
  for (const tcase& c : cases) {
    std::string program = "^" + blocks_of(run(c.machine, c.on, c.job, c.controls)) + "$";
    EXPECT_NE(program.find(c.holds), std::string::npos) << name_of(c.machine) << " lacks\n"
                                                        << c.holds << "\n"
                                                        << program;
  }
}

}  // namespace kv::block_cases
