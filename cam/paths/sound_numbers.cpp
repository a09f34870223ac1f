#include "cam/paths/sound_numbers.hpp"

#include "common/geometry/elements.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

bool all_sound(std::initializer_list<double> numbers) {
  return std::ranges::all_of(numbers, [](double number) { return std::abs(number) <= 1e9; });
}

bool are_sound(std::span<const telement> moves) {
  return std::ranges::all_of(moves, [](const telement& move) {
    const tpoint start = element_start_point(move), end = element_end_point(move);
    return all_sound({start.x, start.y, end.x, end.y, element_end_angle(move, false), element_z_at(move, false),
                      element_z_at(move, true)});
  });
}

}  // namespace kv
