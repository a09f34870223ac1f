// The work lies in water when the wire begins to cut, however it has come there.
#include "post/wire/tests/dialect_cases.hpp"

#include <regex>

namespace kv {
namespace {

struct ttank {
  std::string_view machine;
  int with_tank, automatic_wire;  // options
  std::string_view fill, empty;   // blocks
};
constexpr ttank tanks[] = {{"post_wedm_04", 122, 125, "T94\n", "T83\n"},
                           {"post_wedm_10", 126, 123, "M78\n", "M58\n"},
                           {"post_wedm_11", 124, 127, "M28\n", "M29\n"},
                           {"post_wedm_12", 126, 125, "M40 M44\n", "M42\n"},
                           {"post_wedm_13", 126, 125, "M40 M44\n", "M42\n"},
                           {"post_wedm_15", 124, 123, "M78\n", "M79\n"},
                           {"post_wedm_19", 124, 121, "TANK FILL\n", "TANK EMPTY\n"}};

const std::string cut = plain + "line from=0,0 to=5,0" + lead + "end\n",
                  far_cut = plain + "line from=40,0 to=45,0" + lead + "end\n";

TEST(wire_tanks, are_full_from_the_first_cut_to_the_last) {
  static const std::regex first_cut(R"(\b(G0?1|INTL) )");
  for (const ttank& tank : tanks)
    for (const char* wire : {"0", "1"})
      for (const std::string travel : {"cut_wire\n", "keep_wire\n", "cut_links\n"})
        for (const std::string begin : {"", "reference at=0,0\n", "position at=-9,0\n",
                                        "reference at=0,0\nposition at=-9,0\n", "reference at=-9,0\n"})
          for (const std::string& cuts : {cut, cut + far_cut}) {
            const std::string job = travel + begin + cuts;
            const tpost_test post{.machine = tank.machine,
                                  .controls = {{tank.with_tank, "1"}, {tank.automatic_wire, wire}}};
            const std::string program = readable(post.run("sequence machine=wire\n" + job).program);
            const std::size_t full = program.find(tank.fill), empty = program.find(tank.empty);
            std::smatch way;
            ASSERT_TRUE(std::regex_search(program, way, first_cut)) << program;
            EXPECT_LT(full, static_cast<std::size_t>(way.position())) << tank.machine << "\n" << job << program;
            EXPECT_EQ(full, program.rfind(tank.fill)) << tank.machine << "\n" << job << program;
            EXPECT_GT(empty, program.rfind('X')) << tank.machine << "\n" << job << program;
            EXPECT_NE(empty, std::string::npos) << tank.machine << "\n" << job << program;
          }
}

}  // namespace
}  // namespace kv
