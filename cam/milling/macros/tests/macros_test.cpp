#include "cam/tests/millings.hpp"

namespace kv::milling_test {
namespace {

tmacro_order hole_order(bool helix) {
  tmacro_order order{compensated(uf_macro_furo, cp_esq), 0, -5};
  order.parameters.helice = helix;
  order.parameters.narco = 2;
  order.parameters.passe = 2;
  return order;
}

// M20 x 1.5, inside, in one pass.
tmacro_order thread_order() {
  tmacro_order order{end_mill(uf_macro_rosca), 0, -6};
  tmilling_parameters& p = order.parameters;
  p.prof = 1.5;
  p.raioes = 4;
  p.rosca_interna = true;
  p.rosca_direita = 1;
  p.rosca_60 = p.rosca_entradas = p.rosca_passadas = 1;
  return order;
}

struct tcircle_shop : tshop {
  explicit tcircle_shop(double radius = 10) { add_circle(circle({0, 0}, radius)); }
};

tmoves of_kind(const tmacro_result& result, tipo_elem_traj kind) {
  tmoves moves = moves_of(*result.paths.at(0));
  std::erase_if(moves, [&](const telement& move) { return move.kind() != kind; });
  return moves;
}

TEST(HoleMacro, GoesDownInAHelixAndAroundTheBottom) {
  tcircle_shop shop;
  tmacro_order order = hole_order(true);
  order.parameters.fundo = 1;
  order.parameters.raioes = 5;
  order.parameters.profile_allowance = 0.5;
  const tdrawing_object& path = *milled_hole_macro(shop, order).paths.at(0);
  EXPECT_EQ(shown(path.elements()), R"(
line 0,0,0 > 4.5,-5,0 in sem
arc 4.5,-5,0 > 9.5,0,0 r5 in esq
helix 9.5,0,0 > -9.5,0,-5 r9.5 esq
arc -9.5,0,-5 > 9.5,0,-5 r9.5 esq
arc 9.5,0,-5 > -9.5,0,-5 r9.5 esq
arc -9.5,0,-5 > -6.2,-3.3,-5 r3.3 esq
line -6.2,-3.3,-5 > -6.2,0,-5 out sem
)");
  EXPECT_EQ(std::pair(path.name(), path.derived_link()->height), std::pair(std::string("Furo X0.0 Y0.0"), -5.0));
  EXPECT_EQ(milled_hole_macro(shop, order).paths.at(0)->name(), "Furo X0.0 Y0.0/0001");
  EXPECT_FALSE(shop.undo_available());
}

// With a 6 mm tool the core begins 6 mm beside the wall.
TEST(HoleMacro, LeavesBesideTheWallWhereACoreStays) {
  struct tcase {
    double radius, drilled;
    tipo_compen side;
    bool centre_path, roughs;
    const char* last;
    double lead = 0;
  };
  for (const auto& [radius, drilled, side, centre_path, roughs, last, lead] :
       {tcase{18, 0, cp_esq, false, false, "line -18,0,-5 > -14.7,0,-5 out sem"},
        {18, 11, cp_esq, false, false, "line -18,0,-5 > -14.7,0,-5 out sem"},
        {18, 12, cp_esq, false, false, "line -18,0,-5 > 0,0,-5 out sem"},
        {6, 0, cp_esq, false, false, "line -6,0,-5 > 0,0,-5 out sem"},
        {18, 0, cp_esq, false, true, "line -18,0,-5 > 0,0,-5 out sem"},
        {18, 0, cp_esq, true, false, "line -15,0,-5 > -14.7,0,-5 out sem"},
        {18, 0, cp_esq, true, false, "line -14.7,-0.3,-5 > -14.7,0,-5 out sem", 9},
        {18, 0, cp_sem, false, false, "line -18,0,-5 > -17.7,0,-5 out sem"},
        {18, 0, cp_dir, true, false, "line -21,0,-5 > -21.3,0,-5 out sem"}}) {
    tcircle_shop shop(radius);
    if (drilled > 0) shop.add_circle(circle({0, 0}, drilled));
    tmacro_order order = hole_order(true);
    order.parameters.tcomp = side;
    if (side == cp_sem) order.parameters.vcomp = 0;
    order.parameters.macro_cmp_geo = centre_path;
    order.parameters.desbas = roughs;
    order.parameters.raioes = lead;
    const tdrawing_object& path = *milled_hole_macro(shop, order).paths.at(0);
    EXPECT_EQ(shown(path.get_element(path.element_count())), last);
  }
}

TEST(HoleMacro, EndsAtTheBottomWhateverThePitch) {
  for (const double pitch : {2.5, 2.500001, 2.50005, 2.499999, 0.3, 50.0, 0.0}) {
    tcircle_shop shop;
    tmacro_order order = hole_order(true);
    order.parameters.prof = pitch;
    const tmoves helices = of_kind(milled_hole_macro(shop, order), espi);
    EXPECT_NEAR(element_z_at(helices.back(), true), -5, 1e-4) << pitch;
    for (const telement& helix : helices)
      EXPECT_TRUE(std::abs(arc_sweep(helix.arc())) < pi || arc_is_open(helix.arc(), 0.003)) << pitch;
  }
}

TEST(HoleMacro, RoughsInRingsFromTheHoleThatIsThere) {
  tcircle_shop shop(4);
  for (const double radius : {12, 12, 6}) shop.add_circle(circle({0, 0}, radius));
  tmacro_order order = hole_order(true);
  order.bottom = -4;
  order.parameters.desbas = true;
  const tmacro_result result = milled_hole_macro(shop, order);
  ASSERT_EQ(result.paths.size(), 1u);
  EXPECT_EQ(shown(result.paths[0]->elements().first(6)), R"(
line 0,0,0 > 9.7,0,0 in sem
helix 9.7,0,0 > 9.7,0,-4 r9.7 esq
line 9.7,0,-4 > 0,0,-4 out sem
plunge 0,0,-4 > 0,0,0
line 0,0,0 > 10.85,0,0 in sem
helix 10.85,0,0 > 10.85,0,-4 r10.85 esq
)");
  EXPECT_EQ(of_kind(result, espi).back().arc().radius, 12);
}

// Without gaps, never beyond the wall, and with no arc that the control couldn't compensate.
TEST(HoleMacro, SpiralsOutToTheWall) {
  for (const double radius : {3.2, 3.5, 5.0, 20.0, 150.0})
    for (const double step : {0.2, 2.0, 5.5})
      for (const bool own_offset : {false, true}) {
        SCOPED_TRACE(shown(radius) + " " + shown(step) + (own_offset ? " centre" : ""));
        tcircle_shop shop(radius);
        tmacro_order order = hole_order(false);
        tmilling_parameters& p = order.parameters;
        p.desbas = true, p.passe = step, p.angdes = 1, p.macro_cmp_geo = own_offset;
        p.sentho = step == 2, p.tcomp = p.sentho ? cp_dir : cp_esq;
        const tmacro_result result = milled_hole_macro(shop, order);
        ASSERT_EQ(result.error, 0);
        tpoint tool;
        double turned = 0, reach = 0, tightest = 1e9;
        for (const telement& move : result.paths[0]->elements()) {
          ASSERT_LT(point_distance(tool, element_start_point(move)), 0.003);
          tool = element_end_point(move);
          for (double t = 0; t < 1; t += 0.25) reach = std::max(reach, point_distance({}, element_point_at(move, t)));
          if (move.kind() != accir) continue;
          turned += arc_sweep(move.arc());
          tightest = std::min(tightest, std::abs(move.arc().radius));
        }
        EXPECT_NEAR(reach, radius - (own_offset ? 3 : 0), 1e-4);
        if (own_offset) continue;  // its first turns are smaller than the tolerance, and become lines
        EXPECT_GT(tightest, 3);
        const double turns = 1 + std::max(std::ceil((radius - 3.3) / step - 1e-5), 0.0);
        EXPECT_NEAR(turned / (2 * pi), p.sentho ? -turns : turns, 0.3);
      }
}

TEST(HoleMacro, RampsInsideTheHole) {
  tcircle_shop shop(6);
  tmacro_order order = hole_order(false);
  order.parameters.ramp_entry = true;
  order.parameters.angram = 0.1f;
  const tmacro_result result = milled_hole_macro(shop, order);
  EXPECT_EQ(result.warnings, twarnings(1257));
  const tmoves ramps = of_kind(result, trram);
  EXPECT_EQ(shown(ramps.back()), "ramp 2.97,0,-1.368 > 0,0,-1.666");
  EXPECT_NEAR(element_start_z(ramps.front()), 0.001, 1e-5);
  EXPECT_EQ(result.paths[0]->derived_link()->type, tt_usi1);
}

TEST(HoleMacro, MillsOnlyTheSelectedCircles) {
  tcircle_shop shop;
  shop.construction().append_element(circle({50, 0}, 10));
  EXPECT_EQ(milled_hole_macro(shop, hole_order(true)).paths.size(), 1u);
}

TEST(HoleMacro, LeavesOutWhatFails) {
  tcircle_shop shop(3.05);
  shop.add_circle(circle({50, 0}, 1));
  shop.add_circle(circle({90, 0}, 9));
  tmacro_order order = hole_order(true);
  order.parameters.raioes = 1;
  const tmacro_result result = milled_hole_macro(shop, order);
  EXPECT_EQ(std::tuple(result.error, result.paths.size(), shop.object_count()), std::tuple(442, 1u, 3));
  order.parameters.raioes = 9;
  EXPECT_EQ(milled_hole_macro(shop, order).error, 391);

  tcircle_shop other;
  order.parameters.prof = 1e-5;
  EXPECT_EQ(milled_hole_macro(other, order).error, 8);
}

TEST(Macros, AreRemadeFromTheirOwnPathOrStay) {
  tmacro_order tapered = thread_order(), centre = hole_order(false);
  tapered.parameters.rosca_conic = 0.03;
  centre.parameters.macro_cmp_geo = true;
  centre.parameters.raioes = 4;
  centre.parameters.profile_allowance = 0.25;
  tmacro_order around = centre;
  around.parameters.tcomp = cp_dir;
  for (tmacro_order order : {hole_order(true), centre, around, thread_order(), tapered}) {
    const auto macro = order.parameters.kind == uf_macro_furo ? milled_hole_macro : thread_milling_macro;
    tshop shop;
    shop.add_circle(circle({30, 40}, 10));
    order.remake = macro(shop, order).paths.at(0);
    const std::string before = shown(order.remake->elements());
    shop.construction().set_element_count(0);
    order.parameters.radius_extra = tmilling_parameters::from(order.remake->parameters).radius_extra;

    tmacro_order failing = order;
    failing.parameters.diam = 30;
    EXPECT_EQ(macro(shop, failing).error, 442);
    EXPECT_EQ(shown(macro(shop, order).paths.at(0)->elements()), before);
    EXPECT_EQ(shop.object_count(), 3);
  }
}

TEST(ThreadMacro, TurnsByHandAndSide) {
  struct tcase {
    bool inner;
    std::int8_t hand;
    const char *helix, *entry;
  };
  for (const auto& [inner, hand, helix, entry] : {tcase{true, 1, "helix 10,0,0 > 10,0,-6 r-10 dir", "3.701"},
                                                  {true, -1, "helix 10,0,0 > 10,0,-6 r10 esq", "3.701"},
                                                  {false, 1, "helix 8.701,0,0 > 8.701,0,-6 r-8.701 esq", "15"}}) {
    tcircle_shop shop;
    tmacro_order order = thread_order();
    order.parameters.rosca_interna = inner;
    order.parameters.rosca_direita = hand;
    const tmacro_result result = thread_milling_macro(shop, order);
    EXPECT_EQ(shown(of_kind(result, espi).at(0)), helix);
    EXPECT_EQ(shown(element_start_point(result.paths[0]->get_element(1)).x), entry);
  }
}

TEST(ThreadMacro, TakesEqualAreasOnEveryStart) {
  tcircle_shop shop;
  tmacro_order order = thread_order();
  tmilling_parameters& p = order.parameters;
  p.prof = 1, p.rosca_entradas = 2, p.rosca_passadas = 4;
  order.bottom = -5;
  const tmacro_result result = thread_milling_macro(shop, order);
  const tmoves helices = of_kind(result, espi);
  ASSERT_EQ(helices.size(), 8u);
  EXPECT_EQ(shown(helices[0]), "helix 9.567,0,0 > -9.567,0,-5 r-9.567 dir");  // half of the depth 0.866
  EXPECT_EQ(shown(helices[7]), "helix -10,0,0 > 10,0,-5 r-10 dir");
  EXPECT_EQ(shown(of_kind(result, sgret).at(0)), "line -4.134,0 > 4.134,0 f9999 sem");
  EXPECT_EQ(shown(of_kind(result, trr3d)), "\nplunge -4.134,0,-5 > -4.134,0,0\n");
}

TEST(ThreadMacro, CutsInSectionsWithALongTool) {
  tcircle_shop shop;
  tmacro_order order = thread_order();
  order.parameters.rosca_comprimento = 5;  // three pitches
  order.bottom = -11.25;
  EXPECT_EQ(shown(of_kind(thread_milling_macro(shop, order), espi)),
            "\nhelix 10,0,-3 > 0,-10,-4.875 r-10 dir\nhelix 0,-10,-9.375 > -10,0,-11.25 r-10 dir\n");
  order.parameters.rosca_comprimento = 20;
  EXPECT_EQ(shown(of_kind(thread_milling_macro(shop, order), espi)), "\nhelix 10,0,-9.75 > 10,0,-11.25 r-10 dir\n");
}

TEST(ThreadMacro, NarrowsWithItsTaperAndKeepsThePitch) {
  tcircle_shop shop;
  tmacro_order order = thread_order();
  order.parameters.rosca_conic = std::atan(1.0 / 32);
  order.parameters.macro_cmp_geo = true;
  order.bottom = -6.4;
  const tmoves pieces = of_kind(thread_milling_macro(shop, order), seg3);
  for (const telement& piece : pieces) {
    const double z = element_end_z(piece);
    EXPECT_LT(point_distance(element_end_point(piece), point_at({}, 7 + z / 32, 2 * pi * z / 1.5)), 1e-4);
  }
  EXPECT_FLOAT_EQ(element_end_z(pieces.back()), -6.4f);
}

TEST(ThreadMacro, RefusesWhatCannotBeCut) {
  using tdamage = void (*)(tmacro_order&);
  for (const auto& [damage, error] : std::initializer_list<std::pair<tdamage, int>>{
           {[](tmacro_order& o) { o.bottom = 0; }, 327},
           {[](tmacro_order& o) { o.parameters.raioes = 10; }, 391},
           {[](tmacro_order& o) { o.parameters.diam = 19; }, 442},
           {[](tmacro_order& o) { o.parameters.prof = 0; }, 8},
           {[](tmacro_order& o) { o.parameters.prof = 1e-5; }, 8},
           {[](tmacro_order& o) { o.parameters.prof = 1e-4, o.parameters.rosca_conic = 0.01; }, 8}}) {
    tcircle_shop shop;
    tmacro_order order = thread_order();
    damage(order);
    EXPECT_EQ(thread_milling_macro(shop, order).error, error);
    EXPECT_EQ(shop.object_count(), 1);
  }
}

}  // namespace
}  // namespace kv::milling_test
