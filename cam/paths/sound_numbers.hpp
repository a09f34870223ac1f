#pragma once
// Whether numbers are such that a generator can count with them: those of a damaged drawing may not be, which is
// error 256.
#include "common/records/telement.hpp"

#include <initializer_list>
#include <span>

namespace kv {

bool all_sound(std::initializer_list<double> numbers);
bool are_sound(std::span<const telement> moves);

}  // namespace kv
