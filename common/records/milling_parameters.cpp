#include "common/records/milling_parameters.hpp"

#include "common/records/field_lists.hpp"

namespace kv {

namespace {

constexpr void fields(auto& p, auto field) {
  field(0, p.machine);
  field(1, p.kind);
  field(2, p.matriz);
  field(3, p.tcomp);
  field(4, p.rotinv);
  field(5, p.otient);
  field(6, p.refr);
  field(7, p.nferr);
  field(8, p.ncomp);
  field(9, p.contour_side);
  field(10, p.entry_point);
  field(26, p.exit_point);
  field(42, p.rotac);
  field(44, p.vcomp);
  field(48, p.avan1);
  field(52, p.avan2);
  field(56, p.diam);
  field(64, p.prof);
  field(72, p.passe);
  field(80, p.raioes);
  field(88, p.profile_allowance);
  field(96, p.angdes);
  field(104, p.tool_name);
  field(133, p.cmp_geo);
  field(134, p.sointe);
  field(135, p.faceli);
  field(136, p.extref);
  field(137, p.intref);
  field(138, p.ramp_entry);
  field(139, p.entra);
  field(140, p.avansa);
  field(144, p.sentho);
  field(145, p.return_stroke);
  field(146, p.on_contour_entry);
  field(147, p.angram);
  field(151, p.avaram);
  field(155, p.passes_in_path);
  field(156, p.poralt);
  field(157, p.raiopo);
  field(161, p.tcompa);
  field(162, p.avanet);
  field(166, p.chord_tolerance);
  field(174, p.folga);
  field(182, p.esptde);
  field(183, p.colour);
  field(184, p.source_count);
  field(185, p.source_ids);
  field(385, p.saved_tcompa);
  field(386, p.corrige);
  field(387, p.Desb_Arred);
  field(388, p.Arred_ExtIlha);
  field(389, p.Raio_Arred);
  field(393, p.helix_wanted);
  field(394, p.narco);
  field(395, p.rosca_passadas);
  field(396, p.rosca_ang_filete);
}

consteval bool fields_fill_the_block() {
  std::size_t end = 0;
  bool adjoining = true;
  tmilling_parameters parameters;
  fields(parameters, [&](std::size_t at, const auto& member) {
    adjoining = adjoining && at == end;
    end = at + sizeof member;
  });
  return adjoining && end == 400;
}
static_assert(fields_fill_the_block());

}  // namespace

tmilling_parameters tmilling_parameters::from(const tbyte_record<400>& block) {
  tmilling_parameters parameters;
  fields(parameters, field_reader(block));
  if (parameters.source_count > parameters.source_ids.size()) parameters.source_count = 0;
  return parameters;
}

tbyte_record<400> tmilling_parameters::block() const {
  tbyte_record<400> block;
  fields(*this, field_writer(block));
  return block;
}

// Behind the data of a gear, which a contour may have.
constexpr std::size_t mirrored_section_at = 399;

std::int32_t section_id(const tbyte_record<400>& contour) {
  return contour.get<tmaq>(0) == maq_aux ? contour.get<std::int32_t>(1) : 0;
}

void set_section_id(tbyte_record<400>& contour, std::int32_t id) {
  contour.put<tmaq>(0, id != 0 ? maq_aux : maq_nula);
  contour.put<std::int32_t>(1, id);
}

bool has_mirrored_section(const tbyte_record<400>& contour) {
  return section_id(contour) != 0 && contour.get<std::uint8_t>(mirrored_section_at) == 1;
}

void set_mirrored_section(tbyte_record<400>& contour, bool mirrored) {
  contour.put<std::uint8_t>(mirrored_section_at, mirrored);
}

tpath_colours operation_colours(std::uint8_t colour) {
  if (colour < 1 || cor01_c + colour - 1 > cor27_c) return {};
  const auto chosen = static_cast<tcolors>(cor01_c + colour - 1);
  return {chosen, chosen};
}

}  // namespace kv
