#pragma once
// The commands of the turning menu.

#include <cstdint>

namespace kv {

enum tcom_tor : std::uint8_t {
  ct_nulo,
  ct_edsobre,
  ctm_perfil,
  ct_desb_bar,
  ct_desb_irr,
  ct_acab,
  ctm_face,
  ctm_sang,
  ct_sang,
  ctm_corte,
  ctm_rosca,
  ctm_rosca_mac,
  ctm_furac,
  ct_tecele,
  ct_tecger,
  ct_bib_fer
};
inline constexpr int lathe_commands = 5000;  // plus a tcom_tor

}  // namespace kv
