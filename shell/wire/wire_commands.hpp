#pragma once
// What the wire-EDM commands share.
#include "cam/wire/edm_paths.hpp"
#include "common/dialogs/fields.hpp"
#include "shell/window/main_window.hpp"
#include "shell/wire/edm_config.hpp"

#include <vector>

namespace kv {

enum tcom_ero : std::uint8_t {
  ce_perfil = 1,  // cylindrical machining
  ce_2perfis,     // four-axis machining
  ce_amarra,      // ties between two profiles
  ce_pock,        // pocketing
  ce_stop,        // stop point
  ce_tech,        // technology
  ce_edtelem,     // technology per element
  ce_inclin,      // tapered machining
  ce_srconst,     // constant taper angle line
  ce_extrem,      // variable taper angle line
  ce_conica,      // conical arc
  ce_isoraio,     // equal radii arc
  ce_raiocon,     // known radius arc
  ce_mfuro        // macro for holes
};
constexpr int command_of(tcom_ero kind) { return 4000 + kind; }

inline constexpr trange not_negative{0, any_length.maximum}, effective_heights{0.001, any_length.maximum};
inline constexpr trange taper_angles{-45, 45}, over_materials{0, 100}, pocket_offsets{0.01, 100},
    pocket_steps{0.001, 100};

// Those of wire EDM.
std::vector<tdrawing_object*> selected_wire_paths(tmain_window&, tobject_types);

// With all that the settings say of an operation of the kind, but its points.
twire_order wire_order_of(tmain_window&, const tedm_config&, tusin_ero kind);
// Takes away the problem marks of the generator before, and shows what this one has made; not yet its messages.
twire_result run_generator(tmain_window&, const std::function<twire_result()>& generate);

}  // namespace kv
