#include "dgn/dgn.h"
#include "dgn/tests/design_files.hpp"
#include "tests/support/scratch.hpp"

#include <cstdio>

namespace kv::dgn {
namespace {

using tnumbers = std::vector<double>;

class exports : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(InicializaDGN()); }
  void TearDown() override { FinalizaDGN(); }

  bool open(const std::string& bytes) { return LeDGN(folder.file("part.dgn", bytes).native().c_str(), &elements); }
  tdgn_element next() { return LeProximoDGN(elements); }

  tscratch folder;
  tdgn_iterator elements = nullptr;
  const tdesign_writer flat{8}, spatial{8, true};
};

TEST_F(exports, a_c_program_finds_all_names_and_walks_a_file) {
  const tpieces model = flat.on_level(0, flat.group(cell, flat.group(chain, spatial.line_between({}, {1, 2, 3})))) +
                        flat.on_level(70'000, flat.line_between({}, {4, 5}));
  const tpieces whole_file =
      flat.level_table({{1, "Part"}, {70'000, "Notes"}}) + flat.definition("A", {}, flat.row_of(shape, {}));
  const tpath file = folder.file("part.dgn", tcompound_writer().file(flat.streams(model, whole_file)));
  const std::string command = "'" + built_file("tests/dgn_walk").native() + "' '" +
                              built_file("kelvorane/lib/libdgn.so").native() + "' '" + file.native() + "'";
  FILE* program = popen(command.c_str(), "r");
  std::string output(1000, '\0');
  output.resize(std::fread(output.data(), 1, output.size(), program));
  EXPECT_EQ(pclose(program), 0);
  EXPECT_EQ(output,
            "76 names\nV8, 1 model\nlevel 1 Part\nlevel 70000 Notes\n"
            " 34@1 ( 6@1 ) 2@0 ( 12@1 ( 3@1 to 1 2 3 ) ) 3@70000 to 4 5 0");
}

TEST_F(exports, the_file_is_open_until_the_last_user_ends) {
  EXPECT_FALSE(open("no design"));
  ASSERT_TRUE(InicializaDGN());
  ASSERT_TRUE(open(tdesign_writer{7}.file({})));
  FinalizaDGN();
  EXPECT_EQ(VersaoDGN(), 7);
  EXPECT_FALSE(eGraficoDGN(next()));
  EXPECT_EQ(next(), nullptr);
  FinalizaDGN();
  EXPECT_EQ(NumModelosDGN(), 0);
  EXPECT_FALSE(open(flat.file({})));
}

TEST_F(exports, ellipses_and_arcs_come_as_records) {
  const std::string lie = spatial.by_quaternion({0.1, 0.2, 0.3, 0.4});
  const double half_turn = std::numbers::pi;
  ASSERT_TRUE(open(flat.file(
      flat.ellipse_about({1, 2}, 4, 5, flat.turned(180)) + flat.arc_about({1, 2}, 4, 5, flat.turned(180), 90, -45) +
      spatial.ellipse_about({1, 2, 3}, 4, 5, lie) + spatial.arc_about({1, 2, 3}, 4, 5, lie, 90, 0))));
  const double *a, *b, *c, *d;
  LeElipse2DGN(next(), &a);
  LeArcoElipse2DGN(next(), &b);
  LeElipse3DGN(next(), &c);
  LeArcoElipse3DGN(next(), &d);
  EXPECT_EQ(tnumbers(a, a + 5), (tnumbers{4000, 5000, half_turn, 1000, 2000}));
  EXPECT_EQ(tnumbers(b, b + 7), (tnumbers{half_turn / 2, -half_turn / 4, 4000, 5000, half_turn, 1000, 2000}));
  EXPECT_EQ(tnumbers(c, c + 9), (tnumbers{4000, 5000, 0.1, 0.2, 0.3, 0.4, 1000, 2000, 3000}));
  EXPECT_EQ(tnumbers(d, d + 11),
            (tnumbers{half_turn / 2, 2 * half_turn, 4000, 5000, 0.1, 0.2, 0.3, 0.4, 1000, 2000, 3000}));
}

TEST_F(exports, splines_come_open_with_their_flags_and_arrays) {
  tpieces ring = flat.spline_of({.closed = true, .poles = {{1, 2}, {3, 4}, {5, 0}}});
  put(ring[0], 108, bytes_for(1 | 1 << 6 | 1 << 8 | 0x81 << 9 | 9 << 17 | 1 << 22 | 1 << 25));
  ASSERT_TRUE(open(flat.file(ring)));
  const tdgn_element e = next();
  const std::vector<int> flags{
      LeOrdemBSplineDGN(e),           LeMostraCurvaBSplineDGN(e),  LeMostraFrameBSplineDGN(e),
      LeFechadaBSplineDGN(e),         LeTipoCurvaBSplineDGN(e),    LeTipoConstrucaoBSplineDGN(e),
      LeTangentesBesselBSplineDGN(e), LeClTangentsBSplineDGN(e),   LeColinearBSplineDGN(e),
      LeChordlenKnotsBSplineDGN(e),   LeZeroStartTanBSplineDGN(e), LeZeroEndTanBSplineDGN(e),
      LeStoreFullKnotsBSplineDGN(e)};
  EXPECT_EQ(flags, (std::vector{3, 0, 1, 0, 0x81, 9, 0, 1, 0, 0, 1, 0, 1}));

  const void* array;
  const double* item;
  int32_t count;
  LePoles2BSplineDGN(e, &array, &count);
  ASSERT_EQ(count, 5);
  EXPECT_EQ(LePontos2DGN(array, &item, 4)[1], 4000);
  EXPECT_EQ(LePontos2DGN(array, &item, 5), nullptr);
  ASSERT_NE(LeNosBSplineDGN(e, &array, &count), nullptr);
  EXPECT_EQ(*LeDoubleDGN(array, &item, count - 1), 7);
  EXPECT_EQ(item, LePonteiroNosBSplineDGN(e) + 7);
  LePesosBSplineDGN(e, &array, &count);
  EXPECT_TRUE(array == nullptr && count == 0 && LePonteiroPesosBSplineDGN(e) == nullptr);
}

TEST_F(exports, matrices_are_for_points_as_rows) {
  ASSERT_TRUE(open(spatial.file(spatial.definition("Nut", {1, 2, 3}, {}) +
                                spatial.placed({"Nut", {{{1, 2, 3}, {4, 5, 6}, {7, 8, 9}}}, {4, 5, 6}}))));
  const tdgn_element definition = next(), placed = next();
  tnumbers matrix(16);
  LeISymDefMatrizDGN(definition, matrix.data());
  EXPECT_EQ(matrix, (tnumbers{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -1000, -2000, -3000, 1}));
  LeISymRefMatrizDGN(placed, matrix.data());
  EXPECT_EQ(matrix, (tnumbers{1, 4, 7, 0, 2, 5, 8, 0, 3, 6, 9, 0, 4000, 5000, 6000, 1}));
  EXPECT_STREQ(LeISymRefNomeDGN(placed), "Nut");
  LeISymRefDGN(placed, &elements);
  EXPECT_EQ(elements, nullptr);
}

}  // namespace
}  // namespace kv::dgn
