#pragma once
// Boxes in the order of a contour, which stay close to their neighbours: those that a box overlaps are found without a
// look at the others.
#include "common/records/plane_figures.hpp"

#include <array>
#include <bit>
#include <cstddef>
#include <vector>

namespace kv {

constexpr tbox widened(const tbox& box, double margin) {
  return {box.xmin - margin, box.ymin - margin, box.xmax + margin, box.ymax + margin};
}

class tbox_tree {
 public:
  // Of everything in a list that has a box.
  template <class List>
  explicit tbox_tree(const List& list) : count_(list.size()), leaves_(std::bit_ceil(count_)) {
    if (count_ <= few_.size()) {
      for (std::size_t i = 0; i < count_; ++i) few_[i] = list[i].box;
      return;
    }
    boxes_.resize(2 * leaves_);
    for (std::size_t i = 0; i < count_; ++i) boxes_[leaves_ + i] = list[i].box;
    for (std::size_t i = leaves_ - 1; i > 0; --i) boxes_[i] = united(boxes_[2 * i], boxes_[2 * i + 1]);
  }
  // The first from an index on whose box has a point in common with a box; the size of the list when there is none.
  std::size_t next(const tbox& box, std::size_t from) const {
    if (from >= count_) return count_;
    if (boxes_.empty()) {
      while (from < count_ && !overlap(few_[from], box)) ++from;
      return from;
    }
    for (std::size_t i = leaves_ + from;;) {
      if (overlap(boxes_[i], box)) {
        if (i >= leaves_) return i - leaves_;
        i = 2 * i;
        continue;
      }
      while (i & 1) i /= 2;
      if (i == 0) return count_;
      ++i;
    }
  }

 private:
  static constexpr bool overlap(const tbox& a, const tbox& b) {
    return a.xmin <= b.xmax && b.xmin <= a.xmax && a.ymin <= b.ymax && b.ymin <= a.ymax;
  }
  static constexpr tbox united(const tbox& a, const tbox& b) {
    return {a.xmin < b.xmin ? a.xmin : b.xmin, a.ymin < b.ymin ? a.ymin : b.ymin, a.xmax > b.xmax ? a.xmax : b.xmax,
            a.ymax > b.ymax ? a.ymax : b.ymax};
  }

  // The root is 1; below i stand 2 i and 2 i + 1.
  std::size_t count_, leaves_;
  std::vector<tbox> boxes_;
  std::array<tbox, 24> few_;  // in place of a tree, which costs more than a look at each
};

}  // namespace kv
