#pragma once
// Boxes in the order of a contour, which stay close to their neighbours: those that a box overlaps are found without a
// look at the others.
#include "common/records/plane_figures.hpp"

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <vector>

namespace kv {

constexpr tbox widened(const tbox& box, double margin) {
  return {box.xmin - margin, box.ymin - margin, box.xmax + margin, box.ymax + margin};
}
constexpr tbox shifted(const tbox& box, const tpoint& way) {
  return {box.xmin + way.x, box.ymin + way.y, box.xmax + way.x, box.ymax + way.y};
}

class tbox_tree {
 public:
  // Of everything in a list that has a box.
  template <class List>
  explicit tbox_tree(const List& list) : count_(list.size()) {
    if (count_ <= few_.size()) {
      for (std::size_t i = 0; i < count_; ++i) few_[i] = list[i].box;
      return;
    }
    boxes_.reserve(count_);
    for (const auto& item : list) boxes_.push_back(item.box);
    leaves_ = std::bit_ceil((count_ + group - 1) / group);
    groups_.resize(2 * leaves_);
    for (std::size_t i = 0; i < count_; ++i) {
      tbox& around = groups_[leaves_ + i / group];
      around = united(around, boxes_[i]);
    }
    for (std::size_t i = leaves_ - 1; i > 0; --i) groups_[i] = united(groups_[2 * i], groups_[2 * i + 1]);
  }
  // The first from an index on whose box has a point in common with a box; the end when there is none before it.
  std::size_t next(const tbox& box, std::size_t from, std::size_t end) const {
    if (boxes_.empty()) return next_of(few_.data(), box, from, end);
    while (from < end) {
      const std::size_t end_of_group = std::min(end, (from / group + 1) * group);
      const std::size_t found = next_of(boxes_.data(), box, from, end_of_group);
      if (found < end_of_group) return found;
      from = group * next_group(box, from / group + 1);
    }
    return end;
  }
  // Of all; the size of the list when there is none.
  std::size_t next(const tbox& box, std::size_t from) const { return next(box, from, count_); }

 private:
  static constexpr std::size_t group = 8;

  static constexpr bool overlap(const tbox& a, const tbox& b) {
    return a.xmin <= b.xmax && b.xmin <= a.xmax && a.ymin <= b.ymax && b.ymin <= a.ymax;
  }
  static constexpr tbox united(const tbox& a, const tbox& b) {
    return {a.xmin < b.xmin ? a.xmin : b.xmin, a.ymin < b.ymin ? a.ymin : b.ymin, a.xmax > b.xmax ? a.xmax : b.xmax,
            a.ymax > b.ymax ? a.ymax : b.ymax};
  }
  static std::size_t next_of(const tbox* boxes, const tbox& box, std::size_t from, std::size_t end) {
    while (from < end && !overlap(boxes[from], box)) ++from;
    return from < end ? from : end;
  }
  // One behind all of them when there is none.
  std::size_t next_group(const tbox& box, std::size_t from) const {
    if (from >= leaves_) return leaves_;
    for (std::size_t i = leaves_ + from;;) {
      if (overlap(groups_[i], box)) {
        if (i >= leaves_) return i - leaves_;
        i = 2 * i;
        continue;
      }
      i >>= std::countr_one(i);
      if (i == 0) return leaves_;
      ++i;
    }
  }

  std::size_t count_, leaves_ = 0;
  std::vector<tbox> boxes_;
  std::vector<tbox> groups_;  // around so many neighbours each: the root is 1; below i stand 2 i and 2 i + 1
  std::array<tbox, 24> few_;  // in place of a tree, which costs more than a look at each
};

}  // namespace kv
