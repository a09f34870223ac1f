// A cylindrical grinder that reads contours as subprograms, and X as a diameter.
#include "platform/base/program.hpp"
#include "post/contour/cylindrical/subprogram_run.hpp"

namespace kv {
namespace {

KELVORANE_MACHINE_NAMES("Retificadora cilíndrica, subprograma SUB, X em diâmetro",
                        "Cylindrical grinder, subprogram SUB, X as diameter",
                        "Rectificadora cilíndrica, subprograma SUB, X en diámetro",
                        "Rectifieuse cylindrique, sous-programme SUB, X au diamètre");

const tpost_machine machine(subprogram_grinder<tx_axis::diameter>("post_grind_04", own_machine_names, 80));

}  // namespace
}  // namespace kv
