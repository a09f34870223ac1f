#pragma once
// Finds the elements that may lie on one line or circle with another and overlap it, without a look at the others: in
// a hatch, a star or a target no less than in a drawing of short strokes.
#include "common/records/telement.hpp"

#include <cstddef>
#include <span>
#include <vector>

namespace kv {

class toverlap_index {
 public:
  // Of some elements, which are all of one kind. They may get shorter afterwards.
  toverlap_index(std::span<const telement> elements, std::span<const std::size_t> some);
  // In rising order.
  std::vector<std::size_t> candidates(const telement& element, std::size_t behind) const;

 private:
  // Two points say where an element lies: the ends of a segment, else the centre and the radius.
  struct tentry {
    tpoint first, second;
    tbox box;
    std::size_t index = 0;
  };
  struct tnode {
    tbox firsts, seconds, box;
  };
  struct tquery;
  static tentry entry_of(const telement& element, std::size_t index);
  void build(std::size_t node, std::span<tentry> entries);
  void collect(std::size_t node, std::span<const tentry> entries, tquery& query) const;

  std::vector<tentry> entries_;
  std::vector<tnode> nodes_;  // the root is 1; below i stand 2 i and 2 i + 1
};

}  // namespace kv
