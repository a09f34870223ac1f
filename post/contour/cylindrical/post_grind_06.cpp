// A cylindrical grinder that reads contours as subprograms, and X as a radius.
#include "platform/base/program.hpp"
#include "post/contour/cylindrical/subprogram_run.hpp"

namespace kv {
namespace {

KELVORANE_MACHINE_NAMES("Retificadora cilíndrica, subprograma SUB, X em raio",
                        "Cylindrical grinder, subprogram SUB, X as radius",
                        "Rectificadora cilíndrica, subprograma SUB, X en radio",
                        "Rectifieuse cylindrique, sous-programme SUB, X au rayon");

const tpost_machine machine(subprogram_grinder<tx_axis::radius>("post_grind_06", own_machine_names, 78));

}  // namespace
}  // namespace kv
