#include "drawing/document/sets.hpp"

#include <array>

namespace kv {

tmostra display_class_of_type(tipo_trajet type) {
  static constexpr std::array<tmostra, 16> classes = {
      mt_nul, mt_con, mt_trj, mt_usi, mt_usi, mt_usi, mt_etc, mt_odp,
      mt_odc, mt_txt, mt_cot, mt_nul, mt_cfx, mt_cfx, mt_etc, mt_blk,
  };
  return type < classes.size() ? classes[type] : mt_nul;
}

}  // namespace kv
