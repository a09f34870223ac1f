// Every field of the milling dialogs steers what it says.
#include "cam/holes/cycle_steps.hpp"
#include "cam/milling/frame/section_profile.hpp"
#include "common/geometry/scalar.hpp"
#include "common/records/milling_parameters.hpp"
#include "shell/milling/tests/scripts.hpp"
#include "tests/support/kept_fields.hpp"

namespace kv::milling_scripts {
namespace {

using p = tmilling_parameters;
using tfields = std::vector<tkept_field<p>>;

auto degrees(auto angle) {
  return [angle](const p& kept) { return rad_to_deg(kept.*angle); };
}
auto x(tpoint p::*point) {
  return [point](const p& kept) { return (kept.*point).x; };
}
auto y(tpoint p::*point) {
  return [point](const p& kept) { return (kept.*point).y; };
}

tfields with_tool(tfields own) {
  const tfields tool{
      {"140=12,34", &p::nferr, 12}, {"140=12,34", &p::ncomp, 34}, {"143=1234", &p::rotac},  {147, &p::rotinv},
      {"144=7", &p::diam},          {"190=3", &p::colour, 2},     tkept_field<p>("142=T12")};
  own.insert(own.end(), tool.begin(), tool.end());
  return own;
}
const tkept_field<p> corner{"145=1.5", &p::raiopo}, step{"146=0.8", &p::prof};
const tkept_field<p> descent{"150=151", &p::avan2}, on_ramp{"151=152", &p::avaram}, entry{"152=153", &p::avanet},
    standard{"153=154", &p::avan1}, leaving{"154=155", &p::avansa};

const toperation_fields<p> operations[] = {
    {.contours = square,
     .select = "command 162;",
     .command = 3001,
     .name = "FREFACE",
     .always = "144=6 145=0 104=3 105=0,-4",
     .fields = with_tool({tkept_field<p>("100=Top"),
                          {{{160, 0}, {161, 1}}, &p::faceli},
                          {"160=1 101=7,-8", x(&p::entry_point), 7},
                          {"160=1 101=7,-8", y(&p::entry_point), -8},
                          {"161=1 103=4.5", &p::folga},
                          {"104=2.5", &p::passe},
                          tkept_field<p>("105=1,-3"),
                          {107, &p::refr},
                          {"108=15", degrees(&p::angdes)},
                          corner,
                          step,
                          descent,
                          entry,
                          standard,
                          leaving})},
    {.contours = square,
     .select = "command 162;",
     .command = 3002,
     .name = "FRECANAL",
     .always = "144=6 145=0 107=0,-4 102=1 103=-9,-9 105=-8,-8",
     .fields = with_tool({tkept_field<p>("100=Key"),
                          tkept_field<p>("107=1,-3"),
                          {124, &p::ramp_entry},
                          {"124=1 125=7", degrees(&p::angram)},
                          {113, &p::refr},
                          {114, &p::return_stroke},
                          {102, &p::ent_can},
                          {"103=7,8", x(&p::entry_point), 7},
                          {"103=7,8", y(&p::entry_point), 8},
                          {"105=9,10", x(&p::exit_point), 9},
                          {"105=9,10", y(&p::exit_point), 10},
                          corner,
                          step,
                          descent,
                          {"124=1 151=152", &p::avaram},
                          standard})},
    {.contours = square,
     .select = "command 162;",
     .command = 3004,
     .name = "FREPERFIL",
     .always = "144=6 145=0 107=0,-4 125=1 128=1 120=0 135=0 115=0 136=0 111=0 160=1 101=27,28 161=1",
     .fields = with_tool({tkept_field<p>("100=Wall"),
                          tkept_field<p>("107=1,-3"),
                          {{{160, 1}, {161, 0}}, &p::esptde},
                          {"160=1 101=27,28", x(&p::entry_point), 27},
                          {"160=1 101=27,28", y(&p::entry_point), 28},
                          {"160=1 111=1 103=29,30", x(&p::exit_point), 29},
                          {"160=1 111=1 103=29,30", y(&p::exit_point), 30},
                          {"161=1 105=4.5", &p::folga},
                          {112, &p::otient},
                          {113, &p::refr},
                          {"120=5", &p::raioes},
                          {{{121, te_gota}, {122, te_meiagota}, {123, te_em_u}}, &p::entra},
                          {{{125, 1}, {126, 0}}, &p::matriz},
                          {"127=1;press 6", &p::tcomp, cp_sem},
                          {"128=1", &p::tcomp, cp_esq},
                          {"126=1 129=1", &p::tcomp, cp_dir},
                          {{{130, cp_sem}, {131, cp_esq}, {132, cp_dir}, {133, cp_igual}, {134, cp_inv}}, &p::tcompa},
                          {{{148, 1}, {149, 0}}, &p::poralt},
                          {114, &p::corrige},
                          {"135=0.5;press 6", &p::profile_allowance},
                          {115, &p::helix_wanted},
                          {136, &p::cmp_geo},
                          corner,
                          step,
                          descent,
                          entry,
                          standard,
                          leaving})},
    {.contours = square,
     .select = "command 162;",
     .command = 3005,
     .name = "FREPOCK",
     .always = "144=6 145=0 107=0,-4 105=3 106=0.1 168=1 171=0.2 161=1 166=1",
     .fields = with_tool({tkept_field<p>("100=Pocket"),
                          {"166=0 101=27,28", x(&p::entry_point), 27},
                          {"166=0 101=27,28", y(&p::entry_point), 28},
                          {"105=1.75", &p::passe},
                          {"106=0.5", &p::profile_allowance},
                          tkept_field<p>("107=1,-3"),
                          {109, &p::refr},
                          {{{120, 0}, {121, 1}}, &p::sentho},
                          {122, &p::extref},
                          {123, &p::intref},
                          {{{160, 0}, {161, 1}}, &p::desbco},
                          {"160=1 163=15", degrees(&p::angdes)},
                          {165, &p::sointe},
                          {166, &p::ptinde},
                          {167, &p::forade},
                          {124, &p::ramp_entry},
                          {"124=1 125=7", degrees(&p::angram)},
                          {168, &p::Desb_Arred},
                          {"168=1 171=0.3", &p::Raio_Arred},
                          {"168=1 172=1", &p::Arred_ExtIlha},
                          {"168=1 172=0", &p::Arred_ExtIlha},
                          corner,
                          step,
                          descent,
                          on_ramp,
                          entry,
                          standard,
                          leaving})},
    {.contours = circle("30,30", "10"),
     .select = "command 161;",
     .command = 3006,
     .name = "FREFURO",
     .always = "144=6 145=0 120=0,-4 126=1 111=1 106=0 113=0 123=4 122=3 124=0",
     .fields = with_tool({{{{100, 2}, {101, 3}, {102, 4}}, &p::narco},
                          {{{103, 1}, {104, 0}}, &p::helice},
                          {105, &p::fundo},
                          {106, &p::desbas},
                          {107, &p::refr},
                          {"110=1;press 6", &p::tcomp, cp_sem},
                          {"111=1", &p::tcomp, cp_esq},
                          {"127=1 112=1", &p::tcomp, cp_dir},
                          {113, &p::macro_cmp_geo},
                          tkept_field<p>("113=1 114=1"),
                          tkept_field<p>("113=1 115=1"),
                          tkept_field<p>("113=1 116=1"),
                          tkept_field<p>("120=1,-3"),
                          {"106=1 122=2.5", &p::passe},
                          {"123=5", &p::raioes},
                          {"124=0.25", &p::profile_allowance},
                          {"125=15", degrees(&p::angdes)},
                          {{{126, 0}, {127, 1}}, &p::sentho},
                          {130, &p::ramp_entry},
                          {"130=1 131=7", degrees(&p::angram)},
                          corner,
                          step,
                          descent,
                          on_ramp,
                          entry,
                          standard,
                          leaving})},
    {.contours = circle("30,30", "10"),
     .select = "command 161;",
     .command = 3007,
     .name = "FREROSCA",
     .always = "144=6 120=0,-9 123=4 108=1.5 104=1 130=0 124=0 125=5 113=0",
     .fields = with_tool({{{{100, 1}, {101, 0}}, &p::rosca_interna},
                          {{{102, 1}, {103, -1}}, &p::rosca_direita},
                          {"107=2", &p::rosca_entradas},
                          {"108=1.75", &p::prof},
                          {"104=1", &p::rosca_60},
                          {"105=1", &p::rosca_60, 0},
                          {"106=1 112=0.8 111=50", degrees(&p::rosca_ang_filete)},
                          {"106=1 111=50 112=0.8", &p::rosca_prof_filete},
                          {"113=2", degrees(&p::rosca_conic)},
                          tkept_field<p>("120=1,-8"),
                          {"122=1.5", &p::rosca_folga},
                          {"123=4.5", &p::raioes},
                          {"124=7", &p::rosca_comprimento},
                          {"125=3", &p::rosca_passadas},
                          {"126=15", degrees(&p::angdes)},
                          {127, &p::refr},
                          {130, &p::macro_cmp_geo},
                          tkept_field<p>("130=1 131=1"),
                          tkept_field<p>("130=1 132=1"),
                          tkept_field<p>("130=1 133=1"),
                          descent,
                          entry,
                          standard,
                          leaving})},
    // A slot: an outline warns when it gets another side.
    {.contours = square + "command 3002;answer FRECANAL 144=6 102=1 103=-9,0 105=-9,0;command 151;",
     .select = "command 163;",
     .command = 3008,
     .name = "FREPROC",
     .always = "120=1 131=1",
     .fields = {{"100=12,34", &p::nferr, 12},
                {"100=12,34", &p::ncomp, 34},
                tkept_field<p>("102=T12"),
                {"103=1234", &p::rotac},
                {104, &p::rotinv},
                {"110=151", &p::avan2},
                {"112=153", &p::avanet},
                {"113=154", &p::avan1},
                {"114=155", &p::avansa},
                {116, &p::refr},
                {{{120, 1}, {121, 0}}, &p::matriz},
                {"125=0.5", &p::vcomp},
                {"130=1;press 6", &p::tcomp, cp_sem},
                {"131=1", &p::tcomp, cp_esq},
                {"121=1 132=1", &p::tcomp, cp_dir},
                {"190=3", &p::colour, 2}}}};

// --- the steps of fixed cycles

using pstep = tcycle_step;
using tstep_fields = std::vector<tkept_field<pstep>>;

std::optional<pstep> first_step(const tdocument& drawing) {
  const tdrawing_object* holes = first_object(drawing, {tt_cfxu});
  std::vector<pstep> steps;
  if (!holes || load_cycle_steps(*holes, steps) != 0 || steps.empty()) return {};
  return steps.front();
}

tstep_fields with_common(tstep_fields own) {
  own.insert(own.end(), {tkept_field<pstep>("100=Mine"),
                         tkept_field<pstep>("190=3"),
                         {"103=12,34", &pstep::tool_number, 12},
                         {"103=12,34", &pstep::comp_register, 34},
                         {"106=25", &pstep::max_depth},
                         {"107=1234", &pstep::spindle_speed},
                         {110, &pstep::coolant},
                         {111, &pstep::reverse}});
  return own;
}

// A hole of 8 mm, drilled, bored or tapped.
std::string ordered_hole(const std::string& kind) {
  return circle("30,30", "4") + "command 161;command 193;answer FUR_ALT 115=0 116=-15 " + kind +
         ";command 161;command 2029;press 6;click 34 30;answer OTIMIZA_PTS;command 151;";
}
const std::string holes = "command 165;", cycle = "command 170;", new_step = "set 101=Step;press 121;";

const toperation_fields<pstep> cycles[] = {
    {.contours = ordered_hole("105=1"),
     .select = holes,
     .command = 3010,
     .name = "FRECICLO",
     .picks = new_step,
     .always = "115=1 105=8",
     .again = cycle,
     .fields = with_common({{"105=9;press 6", &pstep::diameter},
                            {"130=3,2", &pstep::largest_peck, 3},
                            {"130=3,2", &pstep::smallest_peck, 2},
                            {"132=77", &pstep::feed},
                            {"133=1.5", &pstep::dwell},
                            {"134=118", [](const pstep& kept) { return rad_to_deg(kept.tip); }},
                            {135, &pstep::full_retract}}),
     .kept_in = first_step},
    {.contours = ordered_hole("106=1"),
     .select = holes,
     .command = 3010,
     .name = "FRECICLO",
     .picks = new_step,
     .always = "116=1 105=10 150=6 155=1",
     .then = "press 6;",  // nobody drills before
     .again = cycle,
     .fields = with_common({{"116=1", &pstep::cycle, cfx_mandrilar},
                            {"150=5", &pstep::tip},
                            {"151=77", &pstep::feed},
                            {"152=88", &pstep::second_feed},
                            {"153=1.5", &pstep::dwell},
                            {154, &pstep::feed_down},
                            {155, &pstep::feed_up}}),
     .kept_in = first_step},
    {.contours = ordered_hole("107=1 110=1.25,6.8"),
     .select = holes,
     .command = 3010,
     .name = "FRECICLO",
     .picks = new_step,
     .always = "117=1 105=8 168=1.25",
     .then = "press 6;",  // nor the core
     .again = cycle,
     .fields = with_common({{"117=1", &pstep::cycle, cfx_roscar},
                            {"168=1.5", &pstep::feed},
                            {"111=1", &pstep::feed, -1.25},
                            {169, &pstep::full_retract}}),
     .kept_in = first_step}};

class cycle_fields : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(dialogs, cycle_fields, testing::Range(0, int{std::size(cycles)}));
TEST_P(cycle_fields, are_kept) { expect_kept(cycles[GetParam()]); }

// --- section profiles

struct twall {
  double height = 0;  // of the contour
  tpoint lean;        // from there to the other edge
};
std::optional<twall> wall_in(const tdocument& drawing) {
  for (const tdrawing_object& contour : drawing.objects())
    if (const tdrawing_object* section = section_profile_of(drawing, contour))
      return twall{contour.height,
                   element_end_point(section->elements().back()) - element_start_point(section->elements().front())};
  return {};
}

// The contour keeps where its wall lies; the dialog shows what was chosen last.
TEST(section_fields, are_kept) {
  const auto aside = [](const twall& wall) { return wall.lean.x; };
  const auto up = [](const twall& wall) { return wall.lean.y; };
  expect_kept<twall>({.contours = "command 2002;command 2025;answer TRETA 100=100,0 104=1 102=104,-8;" + square,
                      .select = "command 151;click 30 0 shift;",
                      .command = 3003,
                      .name = "FREASSOC",
                      .picks = "press 500;click 102 -4;",
                      .always = "101=1 103=2 111=1 115=1",
                      .again = "",
                      .fields = {{"103=3", &twall::height},
                                 {"102=1", &twall::height, 10},
                                 {{{110, 8}, {111, -8}}, up},
                                 {{{115, 4}, {116, -4}}, aside}},
                      .kept_in = wall_in});
}

class milling_fields : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(dialogs, milling_fields, testing::Range(0, int{std::size(operations)}));
TEST_P(milling_fields, are_kept) { expect_kept(operations[GetParam()]); }

}  // namespace
}  // namespace kv::milling_scripts
