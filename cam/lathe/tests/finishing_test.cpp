#include "cam/lathe/tests/judge.hpp"
#include "cam/tests/millings.hpp"

namespace kv::lathe_test {
namespace {

using milling_test::shown;

tlathe_params finishing(const tlathe_tool_data& tool, bool compensated_path) {
  tlathe_params p = operation(ut_acab, tool);
  p.side = cp_dir;
  p.original_direction = true;
  p.compensated_path = p.compensated_path || compensated_path;
  return p;
}

tlathe_result make(tdocument& drawing, const tlathe_params& p, const tmoves& part, const tedge_angles& edges = {}) {
  return lathe_finishing(drawing, p, "FINISH", edges, work_contour(drawing, part));
}

TEST(lathe_finishing, enters_on_an_arc_and_leaves_on_the_tangent) {
  tlathe_params p = finishing(insert_tool(), false);
  p.original_direction = false, p.side = cp_esq;
  p.lead_radius = 1, p.clearance = 3, p.tangent_exit = true;
  tdocument drawing;
  const tdrawing_object& made = *make(drawing, p, {line({0, 10}, {-20, 10})}).object;
  EXPECT_EQ(shown(made.elements()), R"(
line -20,13 > -21,11 in sem
arc -21,11 > -20,10 r1 in esq
line -20,10 > 0,10 in
line 0,10 > 3,10 in sem
)");
  EXPECT_EQ(element_comp_register(made.get_element(1)), 0);
  EXPECT_EQ(element_comp_register(made.get_element(2)), 255);
  EXPECT_EQ(tlathe_params::from(made.parameters).largest_radius, 13);
  EXPECT_EQ(made.derived_link()->name(), "trj_base");
  EXPECT_EQ(made.derived_link()->type, tt_data);
  drawing.undo_last();
  EXPECT_EQ(drawing.object_count(), 2);
}

TEST(lathe_finishing, bridges_marked_elements_and_keeps_their_own_allowances) {
  tmoves part = profile({{{0, 10}}, {{-5, 10}}, {{-7, 6}}, {{-9, 10}}, {{-15, 10}}, {{-15, 20}}});
  for (const int i : {0, 3, 4}) set_element_flag(part[i], flag_partial);
  set_element_flag(part[4], flag_fixed_offset);
  set_element_feed(part[4], 1);
  tlathe_params p = finishing(insert_tool("D1500"), true);
  p.with_allowance = p.tangent_entry = p.tangent_exit = true;
  p.face_allowance = p.radial_allowance = 0.5;
  tdocument drawing;
  EXPECT_EQ(shown(make(drawing, p, part).object->elements()), R"(
line 2,10.5 > 0,10.5 in sem
line 0,10.5 > -5,10.5 in sem
line -5,10.5 > -9,10.5 in sem
line -9,10.5 > -14,10.5 in sem
line -14,10.5 > -14,20 in sem
line -14,20 > -14,22 in sem
)");
}

TEST(lathe_finishing, keeps_off_the_part_either_way_and_on_both_sides) {
  const tlathe_tool_data tools[]{insert_tool(), insert_tool("V1604"), blade(bed_esq), blade(bed_dir), blade(bed_cen)};
  for (const tlathe_tool_data& outside : tools) {
    for (int options = 0; options < 8; ++options) {
      const bool backwards = options & 1, inside = options & 2;
      const tlathe_tool_data tool = inside ? mirrored(outside) : outside;
      const tmoves part = inside ? mirrored(shaft()) : shaft();
      tlathe_params p = finishing(tool, options & 4);
      p.original_direction = !backwards;
      p.side = backwards != inside ? cp_esq : cp_dir;
      p.tangent_entry = p.tangent_exit = true;
      const tpolygon body = polygon(part, {{-62, 0}, {0, 0}});
      tdocument drawing;
      EXPECT_EQ(judge(drawing, make(drawing, p, part, lathe_tool_edge_limits(tool)), body, body).faults, "")
          << "tool " << &outside - tools << ", options " << options;
    }
  }
}

TEST(lathe_finishing, marks_what_the_control_cannot_compensate) {
  const std::pair<tmoves, int> cases[]{{profile({{{0, 10}}, {{-9, 10}, 0.8}, {{-9, 20}}}), 444},
                                       {profile({{{0, 10}}, {{-9, 10}}, {{-9, 10.5}}, {{-15, 10.5}}}), 275}};
  for (const auto& [part, error] : cases) {
    tdocument drawing;
    EXPECT_EQ(make(drawing, finishing(insert_tool(), false), part).error, error);
    ASSERT_EQ(drawing.construction().element_count(), 1);
    EXPECT_EQ(drawing.construction().get_element(1).kind(), trcir);
    EXPECT_FALSE(drawing.undo_available());
    EXPECT_EQ(make(drawing, finishing(insert_tool(), true), part).error, 0);
  }
}

}  // namespace
}  // namespace kv::lathe_test
