#include "exchange/cnc/cnc_reader.hpp"
#include "exchange/tests/drawings.hpp"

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
    EXPECT_EQ(import_agie(document, scratch.file("part.geo", program), format, with_rapids), 0);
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

TEST(cnc_program, errors) {
  const tscratch scratch;
  tdocument document;
  for (const int format : {0, 17}) EXPECT_EQ(import_agie(document, scratch.file("a", "X1"), format, false), 256);
  EXPECT_EQ(import_agie(document, scratch / "none", 1, false), 2);
}

}  // namespace
}  // namespace kv
