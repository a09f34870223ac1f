// Where a wire that stays in goes from a punch that has just been cut off, with somebody there.
#include "common/text/format.hpp"
#include "shell/milling/tests/scripts.hpp"

#include <string>

namespace kv {
namespace {

using namespace milling_scripts;

// 20 mm wide and 14 high, threaded beside it and held by so many millimetres.
struct tpunch {
  int x, y;
  std::string hole;
  int support;
};

std::string cut_off(const tpunch& punch, const std::string& name) {
  return "command 151;click " + int_to_str(punch.x + 5) + " " + int_to_str(punch.y + 7) +
         " shift;command 4001;answer FIO2D 104=20,0 106=0 116=1 107=" + name + " 100=" + punch.hole +
         ";command 4005;answer FIOPONMSE 111=1 102=" + int_to_str(punch.support) +
         ";command 4006;set 170=\"Example 2 passes\";press 171;answer FIOTECNO 154=1 158=0;";
}

// From the cut through the support of punch A on.
std::string way_behind(const tpunch& a, const tpunch& b, const std::string& items) {
  const auto outline_of = [](const tpunch& punch) {
    return rectangle(int_to_str(punch.x - 10) + "," + int_to_str(punch.y - 7),
                     int_to_str(punch.x + 10) + "," + int_to_str(punch.y + 7));
  };
  tdrive program;
  EXPECT_THAT(program.run(steps(outline_of(a) + outline_of(b) + as_paths + cut_off(a, "A") + cut_off(b, "B") +
                                "command 151;save day.kvr;command 301;set 100=S;press 110;" + items + "press 1;")),
              Not(HasSubstr("error")));
  std::string written = program_of(program, "day", "post_wedm_05");
  std::erase(written, '\r');
  const std::size_t support = written.find("M01");
  return written.substr(std::min(support, written.size()));
}

const std::string include = "set 102=1;press 112;", cuts_its_way = "set 103=7;press 115;",
                  returns = "set 103=4;press 115;";
const tpunch below{0, 0, "-8,-12", 5}, beside{40, 0, "32,-12", 5};
const std::string back_along_support = "G40 X-10.4 \nS1 \nG42 X-10. \nY-7. \nX-8. \nG40 Y-12. \n";

TEST(wire_links_by_day, lead_back_along_the_support_where_the_wire_would_cut_the_finished_punch) {
  const std::string point = "set 103=3;press 115;answer SEQ_PP 100=30,-12;",
                    turn = "set 103=14;press 115;answer SEQ_PROT 100=90;";
  for (const auto& [behind, next] :
       {std::pair{include, "X32. Y-12."}, {turn + include, "X32. Y-12."}, {point, "X30. Y-12."}, {returns, "M30"}})
    EXPECT_THAT(way_behind(below, beside, include + cuts_its_way + behind), HasSubstr(back_along_support + next));
}

TEST(wire_links_by_day, are_straight_where_that_way_is_free_or_the_wire_is_cut) {
  const tpunch left{0, 0, "-14,0", 12}, above{40, 12, "24,10", 12};
  EXPECT_THAT(way_behind(left, above, include + cuts_its_way + include), HasSubstr("G40 Y7.4 \nX24. Y10."));
  EXPECT_THAT(way_behind(below, beside, include + include), HasSubstr("G40 X-10.4 \n/M41"));
}

}  // namespace
}  // namespace kv
