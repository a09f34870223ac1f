#include "dgn/design.hpp"

#include "dgn/formats/compound_file.hpp"
#include "dgn/formats/packing.hpp"
#include "dgn/formats/versions.hpp"
#include "platform/base/faults.hpp"
#include "platform/files/files.hpp"

#include <new>

namespace kv::dgn {

namespace {
constexpr int reader_not_started = 458;
}

std::array<tvector, 2> tellipse::directions() const {
  const auto [w, x, y, z] = quaternion;
  const double two = 2 / (w * w + x * x + y * y + z * z);
  return {tvector{1 - two * (y * y + z * z), two * (x * y - w * z), two * (x * z + w * y)},
          tvector{two * (x * y + w * z), 1 - two * (x * x + z * z), two * (y * z - w * x)}};
}

bool can_start() { return can_unpack(); }

tdesign design_of(std::string_view bytes) try {
  if (!can_start()) return {.error = reader_not_started};
  if (is_v7(bytes)) return read_v7(bytes);
  if (is_compound_file(bytes)) return read_v8(bytes);
  return {.error = fault::damaged_file};
} catch (const std::bad_alloc&) {
  return {.error = fault::no_memory};
}

tdesign read_design(const tpath& path) try {
  std::string bytes;
  const int error = read_whole_file(path, bytes);
  return error == 0 ? design_of(bytes) : tdesign{.error = error};
} catch (const std::bad_alloc&) {
  return {.error = fault::no_memory};
}

}  // namespace kv::dgn
