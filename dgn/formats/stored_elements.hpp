#pragma once
// What both versions have in common: a row of elements as the file stores them, and what is handed over of it.
#include "dgn/design.hpp"
#include "dgn/formats/boxes.hpp"

#include <span>

namespace kv::dgn {

// Of one file; more is error 8.
inline constexpr std::size_t most_elements = 10'000'000;

// The global origin is not yet taken off, and a spline has only its flags. Its components may be more than follow.
struct tstored_element : tdesign_element {
  bool left_out = false;  // deleted, invisible or unreadable; so are its components
  tbox box;
  std::size_t knot_count = 0;   // of a spline
  std::vector<double> numbers;  // of knots or weights: all that the element has room for
};

// What the reader of a version has found, and the first error.
struct trow {
  std::vector<tstored_element> elements;
  int error = 0;

  void fail(int number) {
    if (error == 0) error = number;
  }
  void expect(std::size_t more);  // only saves time
  // The components of a header, as far as they are there.
  std::span<tstored_element> components_of(std::size_t header);
  // The place behind an element, and behind its components too when it is left out.
  std::size_t behind(std::size_t place) {
    return place + 1 + (elements[place].left_out ? components_of(place).size() : 0);
  }
};

// Appends all that is not left out to the design, and its error.
void hand_over(trow row, const tvector& global_origin, tdesign& design);

}  // namespace kv::dgn
