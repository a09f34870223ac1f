#include "common/geometry/foundations.hpp"

namespace kv {

constinit tgeo_state geo_state;

}  // namespace kv
