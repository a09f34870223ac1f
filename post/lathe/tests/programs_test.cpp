// What the lathes write for each record, under each of their options.
#include "post/lathe/tests/lathe_jobs.hpp"

#include <ostream>

namespace kv {
namespace {

TEST(post_lathe_13, writes_a_whole_program) {
  tpost_result result = tpost_test{.machine = "post_lathe_13"}.run(job({
      "comment text=\"linha 1\\nlinha (2) b\"",
      turning_tool,
      "line from=2,10 to=-12.5,10 feed=0.25\nend",
  }));
  EXPECT_EQ(result.error, 0);
  EXPECT_EQ(result.program,
            "%\r\n"
            "O0007( TEST )\r\n"
            "( 26/12/26 10:20:30 )\r\n"
            "( LINHA 1 )\r\n"
            "( LINHA <2> B )\r\n"
            "G99 \r\n"
            "( ACABAR )\r\n"
            "N10 T0304 ( VNMG <4> R )\r\n"
            "G97 S1592 M04 \r\n"
            "G00 G40 X20. Z2. \r\n"
            "G01 Z-12.5 F0.25 \r\n"
            "G00 X200. Z150. \r\n"
            "M05 \r\n"
            "M30 \r\n"
            "%\r\n");
  EXPECT_EQ(result.program_number, "0007") << "the dialog keeps it";
}

TEST(post_lathe_12, writes_a_whole_program_in_both_languages) {
  std::string records = job({"comment text=a\n", turning_tool, "line from=2,10 to=-12.5,10.00004 feed=0.25\nend"});
  tpost_test test{.machine = "post_lathe_12", .comment = "Eixo, 2"};
  EXPECT_EQ(test.run(records).program,
            "%00007\r\n"
            "N0 ( EIXO, 2 )\r\n"
            "N5 ( 26/12/26 10:20:30 )\r\n"
            "N10 ( A )\r\n"
            "N15 G71 G90 G95 \r\n"
            "N20 ( ACABAR )\r\n"
            "N25 T03.04 ( VNMG <4> R )\r\n"
            "N30 G97 S1592 M4 \r\n"
            "N35 G0 G40 X10 Z2 \r\n"
            "N40 G1 Z-12.5 F0.25 \r\n"
            "N45 G0 X100 Z150 \r\n"
            "N50 M5 \r\n"
            "N55 M30 \r\n");
  test.controls = {{121, "1"}, {126, "1"}, {127, "1"}};
  EXPECT_EQ(test.run(records).program,
            "%EIXO. 2,--MX,\r\n"
            "; 26/12/26 10:20:30\r\n"
            "; A\r\n"
            "G71 G90 G95 \r\n"
            "; ACABAR\r\n"
            "T03 D04 M6 ; VNMG (4) R\r\n"
            "G97 S1592 M4 \r\n"
            "G0 G40 X20 Z2 \r\n"
            "G1 Z-12.5 F0.25 \r\n"
            "G0 X200 Z150 \r\n"
            "M5 \r\n"
            "M30 \r\n");
}

struct tcase {
  std::string_view name, machine;
  tcontrol_values controls;
  std::string_view tool, records;
  std::string_view expected;  // some of the program's blocks
};
void PrintTo(const tcase& c, std::ostream* out) { *out << c.machine << ", " << c.name; }

class blocks : public testing::TestWithParam<tcase> {};

TEST_P(blocks, are_written) {
  const tcase& c = GetParam();
  tpost_result result = tpost_test{.machine = c.machine, .controls = c.controls}.run(job({c.tool, c.records, "end"}));
  EXPECT_EQ(result.error, 0);
  std::string program = readable(result.program);
  EXPECT_NE(program.find("\n" + std::string(c.expected)), std::string::npos) << c.expected << "\nin\n" << program;
}

INSTANTIATE_TEST_SUITE_P(
    moves, blocks,
    testing::Values(tcase{"what doesn't change isn't written",
                          "post_lathe_13",
                          {},
                          turning_tool,
                          R"(
line from=2,10 to=-10,10 feed=0.2
line from=-10,10 to=-10.0004,12 feed=0.2
line from=-10,12 to=-10,12 feed=9999)",
                          "G01 Z-10. F0.2\nX24.\nG00\n"},
                    tcase{"a dwell",
                          "post_lathe_13",
                          {},
                          turning_tool,
                          "line from=2,10 to=0,10 feed=0.2 dwell=2",
                          "G01 Z0. F0.2\nG04 X2.\n"},
                    tcase{"a dwell",
                          "post_lathe_12",
                          {},
                          turning_tool,
                          "line from=2,10 to=0,10 feed=0.2 dwell=0.25",
                          "N35 G1 Z0 F0.2\nN40 G4 K0.25\n"},
                    tcase{"arcs",
                          "post_lathe_13",
                          {},
                          turning_tool,
                          R"(
line from=2,10 to=0,10 feed=0.2
arc centre=0,15 start=-90 end=180 radius=-5 feed=0.2
arc centre=-10,15 start=0 end=180 radius=5 feed=0.1
arc centre=-20,15 start=0 end=0.01 radius=5 feed=0.3)",
                          "G02 X30. Z-5. R5.\nG03 Z-15. R-5. F0.1\nG00"},
                    tcase{"arcs with centres, tools in front",
                          "post_lathe_13",
                          {{121, "1"}, {122, "1"}},
                          turning_tool,
                          R"(
line from=2,10 to=0,10 feed=0.2 side=left
arc centre=0,15 start=-90 end=180 radius=-5 feed=0.2 side=left)",
                          "G01 G42 Z0. F0.2\nG03 X-30. Z-5. I-5. K0.\n"},
                    tcase{"arcs with centres as radii",
                          "post_lathe_12",
                          {{121, "1"}, {122, "1"}, {123, "1"}},
                          turning_tool,
                          R"(
line from=2,10 to=0,10 feed=0.2
arc centre=0,15 start=-90 end=180 radius=-5 feed=0.2)",
                          "N40 G3 X-30 Z-5 I-5 K0\n"},
                    tcase{"compensation starts one move early, with its register",
                          "post_lathe_13",
                          {},
                          turning_tool,
                          R"(
line from=2,10 to=0,10 feed=0.2
line from=0,10 to=0,12 feed=0.2 side=right register=14)",
                          "G97 S1592 M04\nT0314\nG00 G40 X20. Z2.\nG01 G42 Z0. F0.2\nX24.\nG00 G40 X200. Z150.\n"}));

INSTANTIATE_TEST_SUITE_P(ways, blocks,
                         testing::Values(tcase{"x first, y first",
                                               "post_lathe_13",
                                               {},
                                               turning_tool,
                                               R"(
approach way=x_first
retreat way=y_first
line from=2,10 to=0,10 feed=0.2)",
                                               "G00 G40 Z2.\nX20.\nG01 Z0. F0.2\nG00 X200.\nZ150.\n"},
                                         tcase{"over another place",
                                               "post_lathe_13",
                                               {},
                                               turning_tool,
                                               R"(
approach way=over_x value=5
retreat way=over_y value=30
line from=2,10 to=0,10 feed=0.2)",
                                               "G00 G40 Z5.\nX20.\nZ2.\nG01 Z0. F0.2\nG00 X60.\nZ150.\nX200.\n"},
                                         tcase{"a tool-change point without X",
                                               "post_lathe_12",
                                               {},
                                               turning_tool,
                                               R"(
tool_change x=90
retreat way=over_y value=30
line from=2,10 to=0,10 feed=0.2)",
                                               "N35 G1 Z0 F0.2\nN40 G0 X30\nN45 Z90\nN50 M5\n"},
                                         tcase{"to the reference point",
                                               "post_lathe_13",
                                               {{129, "1"}},
                                               turning_tool,
                                               R"(
retreat way=over_y value=30
line from=2,10 to=0,10 feed=0.2)",
                                               "G00 X60.\nG28 W0.\nG28 U0.\nM05\n"},
                                         tcase{"to the reference point, X first",
                                               "post_lathe_13",
                                               {{129, "1"}},
                                               turning_tool,
                                               R"(
retreat way=y_first
line from=2,10 to=0,10 feed=0.2 side=left)",
                                               "G00 G40 G28 U0.\nG28 W0.\nM05\n"},
                                         tcase{"in machine coordinates",
                                               "post_lathe_13",
                                               {{130, "1"}, {125, "1"}},
                                               turning_tool,
                                               R"(
retreat way=y_first
line from=2,10 to=0,10 feed=0.2)",
                                               "G53 G00 X200.\nG53 Z150.\nM05\n"},
                                         tcase{"before the first tool",
                                               "post_lathe_13",
                                               {{125, "1"}},
                                               turning_tool,
                                               "line from=2,10 to=0,10 feed=0.2",
                                               "G99\nG00 G40 X200. Z150.\n( ACABAR )\nN10 T0304"}));

INSTANTIATE_TEST_SUITE_P(
    tools, blocks,
    testing::Values(
        tcase{"constant cutting speed",
              "post_lathe_13",
              {{123, "1"}, {126, "1"}},
              turning_tool,
              "line from=2,10 to=0,10 feed=0.2",
              "G96 S100\nG50 S2000 M03\n"},
        tcase{"constant cutting speed",
              "post_lathe_12",
              {{124, "1"}},
              turning_tool,
              "line from=2,10 to=0,10 feed=0.2",
              "N25 G92 S2000\nN30 G96 S100 M4\n"},
        tcase{"the next one",
              "post_lathe_13",
              {},
              turning_tool,
              R"(
line from=2,10 to=0,10 feed=0.2
end
operation text=Sangrar
tool_name text=Bedame
tool operation=grooving number=7 register=7 speed_limit=600 cutting_speed=100 coolant=yes reverse=yes
line from=2,0 to=0,0 feed=0.2)",
              "G00 X200. Z150.\nM01 ( SANGRAR )\nN20 T0707 ( BEDAME )\nG97 S600 M03\nM08\nG00 X0. Z2.\nG01 Z0. F0.2\n"
              "G00 X200. Z150.\nM09\nM05\n"},
        tcase{"from a turret, with the coolant on",
              "post_lathe_12",
              {{125, "1"}},
              R"(
tool number=1 register=1 speed_limit=900 coolant=yes
line from=2,10 to=0,10 feed=0.2
end)",
              R"(
tool number=2 register=2 speed_limit=900 coolant=yes
line from=2,10 to=0,10 feed=0.2)",
              "N45 G0 X100 Z150\nN50\nN55 T02.02\nN60 G97 S0 M4\nN65 G0 X10 Z2\n"},
        tcase{"the same one, which worked with its second register",
              "post_lathe_13",
              {},
              turning_tool,
              R"(
line from=2,10 to=0,10 feed=0.2 register=14
end
operation text=Outra
tool operation=finishing number=3 register=4 speed_limit=2000 cutting_speed=100 nose_radius=0.4
line from=2,10 to=0,10 feed=0.2 register=4)",
              "( OUTRA )\nG97 S1592 M04\nT0304\nG00 X20. Z2.\nG01 Z0. F0.2\n"},
        tcase{"after a stop for the operator",
              "post_lathe_13",
              {},
              turning_tool,
              R"(
line from=2,10 to=0,10 feed=0.2
end
second_side x=-50
line from=2,10 to=0,10 feed=0.2)",
              "G00 X200. Z150.\nM00 ( PARADA PARA O OPERADOR )\n( ACABAR )\nG97"},
        tcase{"after a pause",
              "post_lathe_12",
              {},
              "tool number=1 speed_limit=900 coolant=yes",
              R"(
line from=2,10 to=0,10 feed=0.2
stop
line from=0,10 to=0,12 feed=0.2)",
              "N45 G0 X100 Z150\nN50 M9\nN55 M0\nN60 G1 X12 Z0\n"}));

INSTANTIATE_TEST_SUITE_P(
    cycles, blocks,
    testing::Values(
        tcase{"a thread",
              "post_lathe_13",
              {{127, "1"}},
              threading_tool,
              outer_thread,
              "G97 S492 M03\nG00 G40 X42.4 Z4.\nG76 A60 D0.25 F2. I0. K1.2 P2 Q0 X37.6 Z-19.\nG00 X200. Z150.\n"},
        // On 20 mm the radius changes by 2, on the overrun by 0.1.
        tcase{"an inner thread with taper and three starts",
              "post_lathe_13",
              {{121, "1"}},
              threading_tool,
              inner_taper,
              "G76 A60 D0.25 F2. I-2. K1. P2 Q0 X-29.8 Z-16.\n"
              "G76 A60 D0.25 F2. I-2. K1. P2 Q120000 X-29.8 Z-16.\n"
              "G76 A60 D0.25 F2. I-2. K1. P2 Q240000 X-29.8 Z-16.\n"},
        tcase{"a thread",
              "post_lathe_12",
              {{121, "1"}},
              threading_tool,
              outer_thread,
              "N35 G86 P0=K40 P1=K4 P2=K40 P3=K-19 P4=K1.2 P5=K0.25 P6=K0.24 P7=K0.125 P10=K2 P11=K0 P12=K60\n"},
        tcase{"an inner thread with taper and three starts",
              "post_lathe_12",
              {{127, "1"}, {131, "1"}},
              threading_tool,
              inner_taper,
              "N30 G86 X15.9 Z4 Q13.9 R-16 I-1 B0.25 E0.125 D0.2 L0 C-2 A27.2727 W0\n"
              "N35 G86 X15.9 Z4 Q13.9 R-16 I-1 B0.25 E0.125 D0.2 L0 C-2 A27.2727 W120\n"},
        // The point is 5 mm long.
        tcase{"a drilled hole",
              "post_lathe_13",
              {},
              drill,
              hole,
              "G97 S800 M04\nG00 G40 X0. Z1.\nG83 Z-35. R0. Q8. F0.15\nG80\nG00 X200. Z150.\n"},
        tcase{"a drilled hole",
              "post_lathe_12",
              {},
              drill,
              hole,
              "N35 F0.15\nN40 G83 P0=K0 P1=K-1 P4=K36 P5=K8 P6=K2 P15=K0 P16=K2 P17=K2\n"},
        tcase{"a drilled hole", "post_lathe_12", {{127, "1"}}, drill, hole, "F0.15\nG83 X0 Z-1 I34 B8 D2 K0 H0 C2\n"},
        tcase{"a hole without pecks",
              "post_lathe_13",
              {},
              drill,
              "cycle kind=drill start=0 end=-30 approach=2",
              "G83 Z-30. R0. Q32. F0.15\n"},
        tcase{"rigid tapping",
              "post_lathe_13",
              {},
              drill,
              "cycle kind=tap start=0 end=-20 pitch=1.5 approach=5",
              "G00 G40 X0. Z5.\nM29 S800\nG84 Z-20. R5. F1.5\nG80\n"},
        tcase{"tapping with a floating holder",
              "post_lathe_13",
              {},
              drill,
              "cycle kind=tap start=0 end=-20 pitch=1.5 approach=5 floating_holder=yes",
              "G00 G40 X0. Z5.\nG84 Z-20. R5. F1.5\nG80\n"},
        tcase{"tapping",
              "post_lathe_12",
              {{127, "1"}},
              drill,
              "cycle kind=tap start=0 end=-20 pitch=1.5 approach=5",
              "F1.5\nG83 X0 Z0 I-25 B0 D5 K0\n"}));

TEST(lathes, refuse_what_they_cannot_write) {
  std::string tapping = job({drill, "cycle kind=tap start=0 end=-20 pitch=1.5 approach=5"});
  struct {
    std::string_view machine;
    std::string records;
    int error;
  } cases[] = {
      {"post_lathe_13", "sequence text=x machine=mill", 307},
      {"post_lathe_13", job({"tool number=0"}), 452},
      {"post_lathe_13", job({"tool number=1 second_register=100"}), 452},
      {"post_lathe_12", job({"tool_name text=A\ntool number=1\ntool_name text=B\ntool number=1"}), 452},
      {"post_lathe_12", job({"tool_name text=A\ntool number=1\ntool_name text=\"A 2\"\ntool number=1"}), 0},
      {"post_lathe_12", job({"tool number=1 register=2\ntool number=2 register=2 nose_radius=0.4"}), 452},
      {"post_lathe_13", job({"tool number=1\ntool number=2 nose_radius=0.4"}), 0},
      {"post_lathe_12", tapping, 431},
      {"post_lathe_12", job({threading_tool, inner_taper}), 431},
      {"post_lathe_13", job({threading_tool, "cycle kind=thread end=-10 starts=1"}), 256},
      {"post_lathe_13", job({drill, "cycle kind=thread end=-10 pitch=1 starts=1"}), 256},
  };
  for (const auto& [machine, records, error] : cases)
    EXPECT_EQ(tpost_test{.machine = machine}.run(records).error, error) << records;
  EXPECT_EQ(tpost_test{.machine = "post_lathe_12"}.run(tapping).program, "") << "nothing of the operation";
}

TEST(lathes, report_their_tools) {
  std::string records = job({turning_tool, R"(
line from=2,10 to=0,10 feed=0.2
end x=0,2 y=10,10 time=1.9999 length=2
operation text=Canal
tool_name text=Bedame
tool operation=grooving kind=grooving number=7 register=7 second_register=17 orientation=3 nose_radius=0.2 step=4
line from=2,10 to=0,10 feed=0.2
end x=-4,0 y=8,10 time=0.5 length=3)"});
  auto table = [&](tcontrol_values controls) {
    std::string report = tpost_test{.machine = "post_lathe_13", .controls = std::move(controls)}.run(records).report;
    for (std::string_view line : {"Usinagem                 : Sangramento", "Corretor(2)              : 17",
                                  "Tempo                    : 2 min 0.0 s", "Z M\xEDnimo                 : -4.000 mm",
                                  "Tempo (Total)            : 2 min 30.0 s"})
      EXPECT_NE(report.find(std::string("\r\n").append(line).append("\r\n")), std::string::npos) << line << report;
    return readable(report.substr(report.find("\r\n  3") + 2));
  };
  EXPECT_EQ(table({}),
            "  3     4       0        3       0.400  VNMG (4) R\n  7     7      17        0       0.200  Bedame\n");
  EXPECT_EQ(table({{121, "1"}}).substr(0, 40), "  3     4       0        2       0.400  ") << "with tools in front";
}

TEST(lathes, write_the_blocks_of_their_operator) {
  tscratch folder;
  tpath ini = folder.file("lathe.ini", R"([Geral]
Torno_01=Outro
Torno_02=Romi
Ultimo=Romi
[Romi]
Tipo=3
Rotacoes=1000,2000
1000=M41
2000=M42
cabecalho=G54
tope=M21 T%1I2%\G0 Z%3F1,1%
pre_troca_1=(1)
pre_troca_N=(N)
na_troca_1=M6\M7
liga_contra_ponto=M25
desliga_contra_ponto=M26
posiciona_contra_ponto=M27 K%2%
pre_posicionamento_N=G1
fim_usinagem=(FIM)
final=M99
)");
  std::string records = job({"bar_stop value=2 third=1.5\ntailstock_to second=9", R"(
tool number=3 register=4 speed_limit=2000 cutting_speed=100 tailstock=yes
line from=2,10 to=0,10 feed=0.2
end)"});
  tpost_test test{.machine = "post_lathe_13", .comment = "", .ini = ini};
  EXPECT_EQ(readable(test.run(records).program),
            "%\nO0007\n( 26/12/26 10:20:30 )\nG99\nG54\nM27 K9\nM21 T02\nG0 Z1.5\n(1)\n\nN10 T0304 M6\\M7\nM25\n"
            "G97 S1592 M04\nG00 G40 X20. Z2.\nG01 Z0. F0.2\n(FIM)\nG1\nG00 X200. Z150.\nM26\nM05\nM99\nM30\n%\n");
  test.machine = "post_lathe_12";
  test.controls = {{120, "1"}};
  EXPECT_NE(test.run(records).program.find("G97 S1592 M42 M4 \r\n"), std::string::npos);
  test.controls = {{120, "1"}, {110, "1"}};
  EXPECT_NE(test.run(records).program.find("G97 S1592 M4 \r\n"), std::string::npos) << "the other set has no ranges";
}

}  // namespace
}  // namespace kv
