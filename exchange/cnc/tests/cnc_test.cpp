#include "exchange/cnc/cnc_reader.hpp"
#include "exchange/tests/drawings.hpp"
#include "tests/support/folders.hpp"

#include <random>

namespace kv {
namespace {

struct tprogram_case {
  int format;
  std::string program, expected;
  bool with_rapids = false;
};

void expect_drawings(std::initializer_list<tprogram_case> cases) {
  const tscratch scratch;
  for (const auto& [format, program, expected, with_rapids] : cases) {
    tdocument document;
    EXPECT_EQ(import_agie(document, scratch.file("part.geo", program), format, with_rapids).error, 0);
    EXPECT_EQ(in_words(document), expected) << program;
    if (!expected.empty()) expect_one_import(document);
  }
}

TEST(cnc_program, numbers_modes_and_centres_follow_the_format) {
  expect_drawings({
      {1, "G1X10.Y0.\nY5000\nG90X0", "line 0 0 10 0; line 10 0 10 5; line 10 5 0 5"},
      {2, "X1234", "line 0 0 313.436 0"},
      {2, "G3X-01Y01I01\nG2X01Y01I01", "arc 0 0 to -25.4 25.4 r 25.4; arc -25.4 25.4 to 0 50.8 r -25.4"},
      {3, "G0X10.\nG3X30.I20.", "arc 10 0 to 30 0 r 10"},
      {6, "G0X10.\nG2X50.I20000", "arc 10 0 to 50 0 r -20"},
      {7, "n10 g1 x 10 (Y5;X7) Z3;Y2", "line 0 0 10 0; line 10 0 10 2"},
      {10, "G3X10Y10R10\nG3X0Y0R-10\nG2X10Y10CR=10\nG2X90B1\nG2I5",
       "arc 0 0 to 10 10 r 10; arc 10 10 to 0 0 r 10; arc 0 0 to 10 10 r -10"},
      {11, "G0X20.Z0\nG3X30.Z-5.I5.K0", "arc 0 10 to -5 15 r 5"},
      {13, "G0X20Z0\nG3X30Z-5I20K-5\nG4X9", "arc 0 10 to -5 15 r 5"},
      {14, "X20Z1", "line 0 0 1 20"},
  });
}

TEST(cnc_program, only_moves_are_drawn) {
  expect_drawings({
      {7, "G0X5\nG1X6\nG4X2\nX6.001", "line 5 0 6 0"},
      {7, "G0X5\nG1X6", "line 0 0 5 0; line 5 0 6 0", true},
      {7, "X1\nG81X9Y9\nX8\nG1X2\nG92X20\nX30\nG1X40", "line 0 0 1 0; line 1 0 2 0; line 30 0 40 0"},
      {7, "G2X0.002", "line 0 0 0.002 0"},
      {7, "%N1G1X5\nT=\"MILL X20\"\nPLATEX27\nD_SEG 2 Y3\nG0 SUPA X9\nG1 X8",
       "line 0 0 5 0; line 5 0 5 3; line 9 3 8 3"},
  });
}

TEST(cnc_program, format_1_puts_compensated_entries_and_exits_in_order) {
  expect_drawings({{1, "G41X1.\nG40Y2.\nG41X3.\nY4.\nX-5.\nG40Y-6.",
                    "line 0 2 1 2; line 0 0 0 2; line 1 2 4 2; line 4 2 4 6; line 4 6 4 0"}});
}

TEST(cnc_program, keywords) {
  expect_drawings({
      {5, "1 :POS L XA 10\n2   YA 5 F 100\n3 :POL XI 5 YA 5\n4 :POS C AH XI 10 ;half\n5 :POS XA 0 F 5000\n6 :POS YI -5",
       "line 0 0 10 5; arc 10 5 to 20 5 r 5; line 0 5 0 0"},
      {5, ":POS L XA10 YA5\n:CYC 2 M1\n:POS L XA20", "line 0 0 10 5; line 10 5 20 5"},
      {5, ":POS (POS XA 7) L XA10\n:CYC 33 ROSCA X1 40 Y1 4\n:POS L YA5", "line 0 0 10 0; line 10 0 10 5"},
      {15, ":POS XA 20 ZA 0 F0\n:POL XA 20 ZI -5\n:POS C H XI -10 ZA -5", "arc 0 10 to -5 5 r -5"},
  });
}

TEST(cnc_program, plain_language_is_read_in_whole_words) {
  expect_drawings({
      {4, "L X60 Y50\nCC X50 Y50\nC X40 Y50 DR+", "line 0 0 60 50; arc 60 50 to 40 50 r 10"},
      {4,
       "0 BEGIN PGM 1 MM\n1 BLK FORM 0.1 Z X-9 Y-9\n2 L X+5 Y+5 R0 FMAX\n3 IX+2 ; Y9\n4 LBL1\n5 Y0 F MAX\n6 CT X9 Y1",
       "line 5 5 7 5; line 7 0 9 1"},
      {4, "CR X10 Y10 R+10 DR- RL\nCC IX+0 IY-5\nC IY-10 DR- R0\nCR X0 Y10 R-10 DR+ R0",
       "arc 0 0 to 10 10 r -10; arc 10 10 to 10 0 r -5; arc 10 0 to 0 10 r 10"},
      {4, "L X5 FMAX", "line 0 0 5 0", true},
  });
}

class trandom_program {
 public:
  explicit trandom_program(unsigned seed) : random_(seed) {}
  int number(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }

  // One that no control takes for a block: "KEY WAYS 27".
  std::string comment() {
    std::string text;
    for (int words = number(1, 4); words > 0; --words) {
      for (int letters = number(2, 9); letters > 0; --letters) text += static_cast<char>('A' + number(0, 25));
      text += number(0, 2) == 0 ? " " + std::to_string(number(0, 99)) + " " : " ";
    }
    return text;
  }

  std::string move(bool keywords) {
    const std::string x = std::to_string(number(-99, 99)), y = std::to_string(number(-99, 99));
    if (keywords) return (number(0, 3) == 0 ? ":POS L XI " : ":POS L XA ") + x + " YA " + y;
    return (number(0, 3) == 0 ? "G0 X" : "G1 X") + x + " Y" + y + " F200";
  }

 private:
  std::mt19937 random_;
};

TEST(cnc_program, comments_and_names_move_nothing) {
  const tscratch scratch;
  for (unsigned seed = 0; seed < 200; ++seed) {
    trandom_program random(seed);
    const bool keywords = seed % 2 == 0;
    std::string plain, commented = "%_N_" + random.comment() + "_MPF\n; X5 Y7\n";
    for (int i = 0; i < 12; ++i) {
      const std::string move = random.move(keywords);
      const std::string comments[] = {"", " ; " + random.comment() + "; X3", " (" + random.comment() + ")",
                                      "\n; " + random.comment(), "\nMSG(\"" + random.comment() + "(X3) Y5\")"};
      plain += move + "\n";
      commented += move + comments[random.number(0, 4)] + "\n";
    }
    tdocument expected, document;
    const int format = keywords ? 5 : 10;
    import_agie(expected, scratch.file("plain.mpf", plain), format, false);
    EXPECT_EQ(import_agie(document, scratch.file("commented.mpf", commented), format, false).lost.count, 0);
    EXPECT_EQ(in_words(document), in_words(expected)) << commented;
  }
}

TEST(cnc_program, a_zero_point_beside_a_motion_or_alone_changes_no_motion) {
  expect_drawings({
      {10, "G0 G90 G54 X10. Y20.\nG1 Z-2.\nX90.", "line 10 20 90 20"},
      {10, "G54 G0 X10. Y20.\nG1 X90.", "line 10 20 90 20"},
      {10, "G00 G90 G54\nS1200 M03\nX10. Y20.\nG01 X90.", "line 10 20 90 20"},
      {10, "G54 X1\nG0 X10. Y20.\nG1 X90.", "line 10 20 90 20"},
      {10, "G1 X5\nG54 X1\nX9", "line 0 0 5 0"},
      {10, "G10 L2 P1 X7 Y7\nX9", "line 0 0 9 0"},
  });
}

// Three decimals put the ends up to 0.0014 farther apart, and the radius up to 0.0005 short.
TEST(cnc_program, half_circles_survive_the_rounding_of_their_ends) {
  const tscratch scratch;
  std::mt19937 random(1);
  std::uniform_real_distribution angles(-pi, pi), radii(0.5, 80.0);
  for (int i = 0; i < 500; ++i) {
    const double radius = radii(random);
    const tpoint start = point_at({100, 100}, radius, angles(random)), end = tpoint{200, 200} - start;
    auto place = [](const tpoint& p) { return " X" + real_to_str(p.x, 3) + " Y" + real_to_str(p.y, 3); };
    tdocument document;
    const tline_result result = import_agie(
        document,
        scratch.file("half.nc", "G0" + place(start) + "\nG2" + place(end) + " R" + real_to_str(radius, 3) + "\n"), 10,
        false);
    ASSERT_EQ(document.construction().element_count(), 1) << place(start) << place(end);
    EXPECT_EQ(result.lost.count, 0);
    const tarc arc = document.construction().get_element(1).arc();
    EXPECT_NEAR(arc.radius, -radius, 0.002);
    EXPECT_LT(point_distance(arc.centre, {100, 100}), 0.06 * std::sqrt(radius) + 0.002);
  }
}

TEST(cnc_program, lines_that_the_drawing_lacks_are_told) {
  struct tcase {
    int format;
    std::string program;
    int count, first;
  };
  const tcase cases[] = {
      {10, "G1 X10\nY50 ,R8\nX80 ,C5\nY0 RND=8\nX0 CHF=5", 4, 2},
      {10, "AP=90\nG1 X10 SPOS=0\nG3 X20 CR=5\nG3 X10 I-5 J0 Z-2 TURN=3", 0, 0},
      {10, "G1 X5\nY=R1\nG0 X#4\nX-#4\nX[#4+1]\nXR1\nG3 X9 I=R5 J0", 6, 2},
      {10, "G1 X5\nG2 X10 Y5\nG2 X30 Y5 R3\nG2 I5\nG2 I5 Z-3\nG2 X30 Y5 R3", 4, 2},
      {10, "G20\nG70\nG71", 2, 1},
      {10, "G0 X=R1 M30\nG0 X#5 M02\nX#2 Y#3 M0\nG0 X=R1 M6\nG1 X5\nX#2 M0", 1, 6},
      {13, "G20\nG70 P1 Q2\nG1 X20 Z5\nU5\nW-3 F1\nU0 W0\nG71 U2 R1\nG4 U2\nG28 U5\nW9 M8\nZ#1\nG1 Y=R1", 3, 4},
      {11, "G1 X0. Z2.\nX30. C1.\nZ-40. R3. M8\nX60. K-1.\nZ-50. I2.\nX80. A150.\nX90. ,A150.\nG42 Z-70. R1.", 7, 2},
      {14, "X20 C0\nZ5 ,A0\nC1\nR1=5\nZ-20 F=R5\nG33 Z-30 K2\nG76 X18 Z-30 R1 K2\nG81 X9 R2\nG0 X30 C90\nZ9 R1", 0, 0},
      {10, "G1 X60 R8 C1\nG36 R8 X60 Y40\nG25 R5\nG24 X0 R2\nG39 R1 Y0\nY50 ,A30", 5, 2},
      {10, "G1 G36 R0 X9\nG25 X5\nG39 D2 A1\nX9 ,R0 ,A0\nG36 R=R5\nG2 G24 X5 R8\nG0 G36 X9 R8", 0, 0},
      {13, "G0 X20 Z-18\nG2 X24 Z-20 I2 K0\nG0 X20 Z-18\nG2 X24 Z-20 I24 K-18", 1, 2},
      {13, "G3 X20 R10\nG33 Z-9 K2\nG76 X18 Z-30 R1 K2", 0, 0},
      {10, "G2 X20 I10.02\nX40 I10.03\nX60 Z-1 I9\nG90 X50 Y10 I40 J10", 2, 2},
      {5, "1 :POS L XA 10 YA 5\n2 :POL XA 3\n3 :POS L XA\n 4 R1\n5 :POS XA 10", 1, 3},
      {4, "0 BEGIN PGM INCH MM\nL X5 Y5\nCC X9 Y5\nCP IPA+720 IZ-5 DR+\nL X+Q2 Y+Q3 R F M6\nL X+Q1 M30", 0, 0},
      {4,
       "0 BEGIN PGM 7 INCH\n1 L X5 Y5\n2 RND R3\n3 CHF 2\n4 APPR LT X9 Y9\n5 DEP LT LEN5\n6 LP PR+5 PA+9\n"
       "7 CP PA+9 DR+\n8 CT X50 Y9\n9 L X+Q1\n10 END PGM 7 INCH",
       9, 1},
  };
  const tscratch scratch;
  for (const auto& [format, program, count, first] : cases) {
    tdocument document;
    const tlost_lines lost = import_agie(document, scratch.file("part.nc", program), format, false).lost;
    EXPECT_EQ(std::pair(lost.count, lost.first), std::pair(count, first)) << program << "\n: " << lost.text;
  }
}

TEST(cnc_program, ordinary_programs_of_the_posts_lack_nothing) {
  const std::pair<int, std::string> programs[] = {
      {10, "mill/tests/expected/post_mill_24"},
      {10, "mill/tests/expected/post_mill_04"},
      {10, "mill/tests/expected/fanuc/post_mill_25"},
      {10, "mill/tests/expected/languages/post_mill_06"},
      {10, "mill/tests/expected/languages/post_mill_16"},
      {4, "mill/tests/expected/post_mill_12"},
      {4, "mill/tests/expected/languages/post_mill_38"},
      {10, "wire/tests/expected/post_wedm_17"},
      {10, "wire/tests/expected/plain_and_taper/post_wedm_21_plain"},
      {5, "wire/tests/expected/plain_and_taper/post_wedm_24_plain"},
      {13, "lathe/tests/expected/post_lathe_13"},
      {13, "lathe/tests/expected/word_programs/post_lathe_16_sample_g630"},
      {15, "lathe/tests/expected/own_languages/post_lathe_04_proteo"},
  };
  for (const auto& [format, name] : programs) {
    tdocument document;
    EXPECT_EQ(import_agie(document, source_file("post/" + name + ".cnc"), format, false).lost.text, "") << name;
    EXPECT_GT(document.construction().element_count(), 10) << name;
  }
}

TEST(cnc_program, errors) {
  const tscratch scratch;
  tdocument document;
  for (const int format : {0, 17}) EXPECT_EQ(import_agie(document, scratch.file("a", "X1"), format, false).error, 256);
  EXPECT_EQ(import_agie(document, scratch / "none", 1, false).error, 2);
}

}  // namespace
}  // namespace kv
