// Where a wire that stays in goes from one cut to the next, with somebody there.
#include "common/text/format.hpp"
#include "shell/milling/tests/scripts.hpp"

#include <sstream>
#include <string>

namespace kv {
namespace {

using namespace milling_scripts;

// 20 mm wide and 14 high, threaded beside it and held by so many millimetres.
struct tpunch {
  int x, y;
  std::string hole;
  int support;
  std::string technology = "Example 2 passes", options = "158=0";
};

std::string cut_off(const tpunch& punch, const std::string& name) {
  return "command 151;click " + int_to_str(punch.x + 5) + " " + int_to_str(punch.y + 7) +
         " shift;command 4001;answer FIO2D 104=20,0 106=0 116=1 107=" + name + " 100=" + punch.hole +
         ";command 4005;answer FIOPONMSE 111=1 102=" + int_to_str(punch.support) + ";command 4006;set 170=\"" +
         punch.technology + "\";press 171;answer FIOTECNO 154=1 " + punch.options + ";";
}

// Punches A, B ... in a sequence with these items, in day.kvr.
std::string day_of(const std::vector<tpunch>& punches, const std::string& items) {
  std::string outlines, cuts;
  for (const tpunch& punch : punches) {
    outlines += rectangle(int_to_str(punch.x - 10) + "," + int_to_str(punch.y - 7),
                          int_to_str(punch.x + 10) + "," + int_to_str(punch.y + 7));
    cuts += cut_off(punch, std::string(1, static_cast<char>('A' + (&punch - punches.data()))));
  }
  return steps(outlines + as_paths + cuts + "command 151;save day.kvr;command 301;set 100=S;press 110;" + items +
               "press 1;");
}

// From the cut through the support of punch A on.
std::string way_behind(const tpunch& a, const tpunch& b, const std::string& items) {
  tdrive program;
  EXPECT_THAT(program.run(day_of({a, b}, items)), Not(HasSubstr("error")));
  std::string written = program_of(program, "day", "post_wedm_05");
  std::erase(written, '\r');
  const std::size_t support = written.find("M01");
  return written.substr(std::min(support, written.size()));
}

const std::string include = "set 102=1;press 112;", cuts_its_way = "set 103=7;press 115;",
                  returns = "set 103=4;press 115;", turn = "set 103=14;press 115;answer SEQ_PROT 100=90;";
std::string pass_by(const std::string& point) { return "set 103=3;press 115;answer SEQ_PP 100=" + point + ";"; }

const tpunch below{0, 0, "-8,-12", 5}, beside{40, 0, "32,-12", 5};
const std::string back_along_support = "G40 X-10.4 \nS1 \nG42 X-10. \nY-7. \nX-8. \nG40 Y-12. \n";

TEST(wire_links_by_day, lead_back_along_the_support_where_the_wire_would_cut_the_finished_punch) {
  const std::string point = pass_by("30,-12");
  for (const auto& [behind, next] :
       {std::pair{include, "X32. Y-12."}, {turn + include, "X32. Y-12."}, {point, "X30. Y-12."}, {returns, "M30"}})
    EXPECT_THAT(way_behind(below, beside, include + cuts_its_way + behind), HasSubstr(back_along_support + next));
}

TEST(wire_links_by_day, are_straight_where_that_way_is_free_or_the_wire_is_cut) {
  const tpunch left{0, 0, "-14,0", 12}, above{40, 12, "24,10", 12};
  EXPECT_THAT(way_behind(left, above, include + cuts_its_way + include), HasSubstr("G40 Y7.4 \nX24. Y10."));
  EXPECT_THAT(way_behind(below, beside, include + include), HasSubstr("G40 X-10.4 \n/M41"));
}

TEST(wire_links_by_day, tell_whose_part_the_wire_cuts_on_a_straight_way) {
  // In a row.
  const auto punch = [](char name, const std::string& hole, const std::string& options = "158=0", int passes = 2) {
    const std::string technology = passes == 1 ? "Example 1 pass" : "Example 2 passes";
    return tpunch{36 * (name - 'A'), 0, hole, 5, technology, options};
  };
  const tpunch a = punch('A', "-13,0"), b = punch('B', "23,0"), right_of_a = punch('A', "13,0"),
               above_b = punch('B', "36,12"), below_b = punch('B', "36,-12");
  const std::string next = cuts_its_way + include, rapid = "set 103=6;press 115;", wire_cut = "set 103=8;press 115;",
                    third = "set 102=2;press 112;";
  const struct {
    std::vector<tpunch> punches;
    std::string items, told;
  } cases[] = {
      {{a, b}, include + next, "A"},
      {{right_of_a, punch('B', "49,0")}, include + next, "B"},
      // The table turns at the end of the way, so B isn't there yet.
      {{right_of_a, punch('B', "49,0")}, include + cuts_its_way + turn + include, ""},
      {{a, b}, include + cuts_its_way + turn + include, "A"},
      {{punch('A', "0,-12"), below_b}, include + next + returns, ""},
      // The program begins at the origin, which lies in A.
      {{a, b}, cuts_its_way + pass_by("-13,0") + include, "A"},
      {{right_of_a, b, punch('C', "59,0")}, include + cuts_its_way + third + wire_cut + include, "B"},
      {{punch('A', "0,0", "153=1", 1), below_b}, include + next, "A"},
      {{a, b}, include + rapid + include, ""},
      {{a, b}, include + cuts_its_way + wire_cut + include, ""},
      {{a, b}, include + cuts_its_way + pass_by("-13,-12") + pass_by("23,-12") + include, ""},
      {{a, b}, include + cuts_its_way + pass_by("13,0") + include, "A"},
      // Only the kerf touches A.
      {{punch('A', "0,12"), above_b}, include + cuts_its_way + pass_by("-13,7.1") + pass_by("13,7.1") + include, ""},
      // Where the machine has waited behind its last cut, A has been taken away.
      {{punch('A', "-13,0", "159=1", 1), b}, include + next, ""},
      {{punch('A', "-13,0", "159=0", 1), b}, include + next, "A"},
      {{punch('A', "-8,-12"), above_b}, include + include + cuts_its_way + returns, "B"},
      {{punch('A', "-8,-12"), punch('B', "36,12", "158=0 159=0")}, include + include + cuts_its_way + returns, "A, B"}};
  std::string script, expected, heard;
  for (const auto& [punches, items, told] : cases) {
    const std::string title = "from " + punches[0].hole + " to " + punches[1].hole + ": " + items + "\n";
    script += "echo " + title + day_of(punches, items) + steps("command 102;command 100;");
    expected += title + (told.empty() ? "" : "error 489 \"" + told + "\"\n");
  }
  std::istringstream lines(tdrive().run(script));
  for (std::string line; std::getline(lines, line);)
    if (!line.starts_with("dialog")) heard += line + "\n";
  EXPECT_EQ(heard, expected);
}

}  // namespace
}  // namespace kv
