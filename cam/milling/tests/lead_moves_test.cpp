#include "cam/milling/frame/lead_moves.hpp"

#include "cam/tests/millings.hpp"

namespace kv::milling_test {
namespace {

// Along the x axis from 0 to 20, with entry and exit point on its left.
tmilling_parameters leads(tentrada style, double radius, tpoint entry = {-4, 10}, tpoint exit = {24, 10}) {
  tmilling_parameters p = compensated(uf_perfil, cp_esq);
  p.entra = style;
  p.raioes = radius;
  p.entry_point = entry;
  p.exit_point = exit;
  return p;
}

std::string framed(const tmilling_parameters& p) {
  tmoves pass{line({0, 0}, {20, 0})};
  const int error = add_lead_moves(pass, p, tpass::level, usinag_c);
  return error != 0 ? int_to_str(error) : shown(pass);
}

TEST(LeadMoves, FollowTheirStyle) {
  const std::string straight = "\nline -4,10 > 0,0 in sem\n", cut = "line 0,0 > 20,0\n";
  const std::string arc_out = "arc 20,0 > 24,4 r4\nline 24,4 > 24,10 out sem\n";
  EXPECT_EQ(framed(leads(te_nula, 4)), straight + cut + "line 20,0 > 24,10 out sem\n");
  EXPECT_EQ(framed(leads(te_gota, 0.0004)), framed(leads(te_nula, 4)));
  EXPECT_EQ(framed(leads(te_meiagota, 4)), straight + cut + arc_out);
  EXPECT_EQ(framed(leads(te_gota, 4)), "\nline -4,10 > -4,4 in sem\narc -4,4 > 0,0 r4 in\n" + cut + arc_out);
  EXPECT_EQ(framed(leads(te_em_u, 4, {0, -10}, {20, -10})), R"(
line 0,-10 > -4,-10 in sem
line -4,-10 > -4,-4 in
arc -4,-4 > 0,0 r-4 in
line 0,0 > 20,0
arc 20,0 > 24,-4 r-4
line 24,-4 > 24,-10 out
line 24,-10 > 20,-10 out sem
)");
}

TEST(LeadMoves, FromInsideTheArcAndFromBehind) {
  EXPECT_EQ(framed(leads(te_gota, 5, {0, 5}, {30, 0})),
            "\nline 0,5 > -5,5 in sem\narc -5,5 > 0,0 r5 in\nline 0,0 > 20,0\nline 20,0 > 30,0 out sem\n");
}

TEST(LeadMoves, OfTheToolsCentreAreSmallerByItsRadius) {
  tmilling_parameters p = leads(te_gota, 7);
  p.cmp_geo = true;
  EXPECT_EQ(framed(p), framed(leads(te_gota, 4)));
  p.raioes = 2;  // the arc would lie in the wall
  EXPECT_EQ(framed(p), framed(leads(te_nula, 0)));
}

TEST(LeadMoves, NeedRoom) {
  EXPECT_EQ(framed(leads(te_nula, 0, {0, 0.0004})), "375");
  EXPECT_EQ(framed(leads(te_nula, 0, {0, 3})), "434");
  EXPECT_EQ(framed(leads(te_nula, 0, {0, 5}, {20, 0})), "376");
  EXPECT_EQ(framed(leads(te_nula, 0, {0, 5}, {20, 3})), "445");
}

TEST(SecondCompensation, TakesThePlaceOfTheFirst) {
  for (const auto& [first, second, used] : {std::array{cp_esq, cp_igual, cp_esq},
                                            {cp_esq, cp_inv, cp_dir},
                                            {cp_sem, cp_inv, cp_sem},
                                            {cp_dir, cp_esq, cp_esq},
                                            {cp_dir, cp_sem, cp_sem}}) {
    tmilling_parameters p{.tcomp = first, .tcompa = second, .vcomp = 3};
    EXPECT_EQ(second_compensation(p), used);
    use_second_compensation(p);
    EXPECT_EQ(std::tuple(p.tcomp, p.tcompa, p.saved_tcompa, p.vcomp), std::tuple(used, first, second, 0));
  }
}

}  // namespace
}  // namespace kv::milling_test
