// What the whole programs of iso_programs_test.cpp don't reach: rare orders of records, and what the machines refuse.
#include "post/wire/tests/dialect_cases.hpp"

namespace kv {
namespace {

const std::string line = "line from=0,0 to=5,0" + lead, far_line = plain + "line from=9,9 to=12,9" + lead + "end\n";
const std::string two_profiles = operation + "pass operation=two_profiles";
const std::string wall = "line from=5,0 to=5,8" + left + "line from=4,0 to=4,8" + left;
const std::string bare_wall = "line from=5,0 to=5,8 technology=2\nline from=4,0 to=4,8 technology=2\n";
const std::string slanted_start = "line from=20,0 to=25,0" + lead + "line from=21,0 to=25,0" + lead;

// The wire is out behind the fast exit, and the next contour begins where that ends.
const std::string out_and_kept = "reference at=0,0\n" + plain + line +
                                 "line from=5,0 to=9,9 feed=9999 technology=2 lead=yes\nend\ncut_links\n" + far_line;
const std::string arc_behind_exit = plain + line + "line from=5,0 to=9,0 feed=9999 technology=2 lead=yes\n" +
                                    "pass number=2 technology=2\narc centre=9,2 start=270 end=360 radius=2" + lead;

INSTANTIATE_TEST_SUITE_P(
    a_wire_that_is_out, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"is threaded where no link does it", 18, {}, out_and_kept, "G92 X9. Y9.\nM00 ; PASSAR O FIO\nG01 X12.\n"},
        {"is threaded where no link does it", 3, {}, out_and_kept, "G00 X9. Y9. ;\n( PASSAR O FIO );\nM00 ;\n"},
        {"is threaded where no link does it", 7, {{122, "1"}}, out_and_kept, "( DIE )\nT91\nT84\nG1 X12.\n"},
        {"is threaded where no link does it", 14, {}, out_and_kept, "G0X9.Y9.\nM0\nG1X12.\n"},
        {"is threaded where no link does it",
         10,
         {{123, "1"}},
         out_and_kept,
         "N13 ( DIE )\nN14 M20\nN15 M80 M82 M84\n"},
        {"is threaded before an arc", 18, {}, arc_behind_exit + "end", "G00 X9.\nM00 ; PASSAR O FIO\nG03 X11."},
        {"is threaded before an arc", 3, {}, arc_behind_exit + "end", "( PASSAR O FIO );\nM00 ;\nG40 H000 ;\nG03"}}));

INSTANTIATE_TEST_SUITE_P(rare_ways, wire_dialects,
                         testing::ValuesIn(std::vector<tdialect_case>{
                             {"a start that nothing gives", 14, {}, "position at=3,4\n", "G90G92X0.Y0.U0.V0.\n"},
                             {"the wire is cut before the guides go to a slanted start",
                              3,
                              {{133, "1"}},
                              "reference at=0,0\n" + two_profiles + "\n" + slanted_start + "end",
                              "M50 ;\nG40 G00 X20. Y0. ;\n"},
                             {"a flat arc becomes lines, and only the last one leaves the contour",
                              3,
                              {},
                              first_pass + "line from=-5,0 to=0,0" + lead + "line from=0,0 to=0,1" + left +
                                  "arc centre=-1000,1 start=0 end=0.1 radius=1000" + left + "end",
                              "G01 X0. Y1. ;\nG01 X0. Y1.873 ;\nG01 X-0.002 Y2.745 ;\nM02 ;\n"},
                             {"a pocket waits before its second pass",
                              3,
                              {},
                              operation + "pass operation=pocket count=2\n" + line +
                                  "pass operation=pocket number=2 count=2\n" + "line from=5,0 to=5,5 technology=3\nend",
                              "G04 X10. ;\nC003 ;\n"},
                             {"a pocket of two passes has no codes",
                              25,
                              {},
                              operation + "pass operation=pocket count=2" + left + "line to=5,0" + left + "end",
                              "G01 G41 X5.\n"},
                             {"a short last line is split in its middle",
                              4,
                              {},
                              two_profiles + left + "line to=5,0" + left + "line to=5,0" + left +
                                  "line from=5,0 to=5,0.2" + lead + "line from=5,0 to=5,0.2" + lead + "end",
                              "G1 Y0.1 : G1 Y0.1\nG140\nG1 Y0.2\n"},
                             {"a main cut that ends slanted keeps G141 on the way to a point",
                              7,
                              {},
                              two_profiles + " count=2" + left + line + "line from=0,0 to=4,0" + lead + wall +
                                  "line from=5,8 to=0,8" + lead + "line from=4,8 to=1,8" + lead +
                                  "end\nposition at=30,9",
                              "( CORTAR O FIO )\nM0\nG0 X30. Y9.\nM2\n"},
                             {"a link cuts from the reference",
                              10,
                              {{123, "1"}},
                              "reference at=0,0\ncut_links\n" + far_line,
                              "N5 M80 M82 M84\nN6 M90\nN7 G40 G01 X9. Y9.\n"},
                             {"the auxiliary function", 10, {}, die + "auxiliary", " M93\n"},
                             {"the auxiliary function", 14, {}, die + "auxiliary", "\nM29\nM2\n"},
                             {"a clearance is passed over", 20, {}, "clearance value=1\n" + die, "M02\n"}}));

const std::string no_thickness = "operation text=Die\nheights height=5 second=5\n";
const std::string flat_taper = no_thickness + "pass operation=taper" + left + line + "line to=5,1" + lead + "end";
const std::string small_arc =
    first_pass + line + "arc centre=5,0.1 start=270 end=360 radius=0.1" + left + "line from=5.1,0.1 to=5.1,5" + lead;
const std::string other_value = "line to=5,0 side=left register=1 offset=0.2 technology=2\n";
const std::string two_values = first_pass + line + "line from=5,0 to=9,0" + left + "end\n" + first_pass + other_value +
                               "line from=5,0 to=9,0" + lead + "end";
const std::string taper_pass = "pass operation=taper" + left;
const std::string shifted_arc =
    "arc centre=3,8 start=0 end=90 radius=2" + left + "arc centre=2,8 start=0 end=90 radius=2" + left;

INSTANTIATE_TEST_SUITE_P(
    iso_refusals, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"no thickness", 10, {}, flat_taper, "Die", 330},
        {"no thickness", 14, {}, flat_taper, "Die", 330},
        {"no thickness for U and V",
         14,
         {},
         no_thickness + "pass operation=two_profiles\n" + bare_wall + "end",
         "Die",
         330},
        {"no thickness for the wear",
         3,
         {{123, "1"}},
         no_thickness + "pass technology_name=\"taperf 5\"" + left + line,
         "Die",
         330},
        {"an arc below the offset, at its start", 3, {{126, "1"}}, small_arc, "Die X5.000,Y0.000", 364},
        {"an arc below the offset, at its end", 14, {{124, "1"}}, small_arc, "Die X5.100,Y0.100", 364},
        {"two values", 18, {}, two_values, "Die H01", 324},
        {"two values", 20, {}, die + first_pass + other_value + "end", "Die D01", 324},
        {"two values", 25, {}, two_values, "Die D01", 324},
        {"two values", 7, {}, two_values, "Die H001", 324},
        {"two values", 14, {}, two_values, "Die D01", 324},
        {"two values", 10, {}, two_values, "Die H01", 324},
        {"nine registers", 14, {}, plain + "line to=5,0 register=10 technology=2\nline to=9,0", "Die D10", 325},
        {"other heights",
         7,
         {},
         operation + taper_pass + wall + "end\noperation text=Next\nheights second=31\n" + taper_pass + wall + "end",
         "Next",
         338},
        {"a corner of its own radius needs a line behind it",
         15,
         {},
         operation + taper_pass + wall + shifted_arc + "end",
         "Die",
         400}}));

}  // namespace
}  // namespace kv
