#pragma once
// Storage that can't grow is an answer, not the end of the program: operators undo and save their work after it.

#include <new>
#include <stdexcept>

namespace kv {

// False when the memory does not suffice; `change` must leave everything as it was then, as standard containers do.
template <class Change>
[[nodiscard]] bool within_memory(Change&& change) {
  try {
    change();
    return true;
  } catch (const std::bad_alloc&) {
    return false;
  } catch (const std::length_error&) {
    return false;
  }
}

}  // namespace kv
