#pragma once
// The commands of the turning menu.

#include <cstdint>

namespace kv {

enum tcom_tor : std::uint8_t {
  ct_nulo,
  ct_edsobre,     // allowance per element
  ctm_perfil,     // macro for profile
  ct_desb_bar,    // bar roughing
  ct_desb_irr,    // irregular stock roughing
  ct_acab,        // finishing
  ctm_face,       // facing
  ctm_sang,       // macro for groove
  ct_sang,        // grooving
  ctm_corte,      // cut-off
  ctm_rosca,      // threading
  ctm_rosca_mac,  // tapping
  ctm_furac,      // drilling
  ct_tecele,      // technology per element
  ct_tecger,      // machining data
  ct_bib_fer      // tool library
};
inline constexpr int lathe_commands = 5000;  // plus a tcom_tor

}  // namespace kv
