#pragma once
// The workpiece as the viewer's rays meet it: for each pixel a few stretches of material, the nearest first.
#include "platform/gui/pixels.hpp"

#include <array>
#include <cstdint>
#include <deque>
#include <vector>

namespace kv {

struct tslab {
  float near = 0, far = 0;   // millimetres away from the viewer
  std::uint32_t colour = 0;  // of its near face, as a pixel
};

class tslab_image {
 public:
  static constexpr std::size_t most_slabs = 4;  // a fifth, the deepest, is lost

  explicit tslab_image(tpixels size);

  // Null where there is no material.
  const tslab* nearest(int x, int y) const {
    const tslab& slab = pixels_[index(x, y)].first;
    return slab.near < slab.far ? &slab : nullptr;
  }
  std::vector<tslab> slabs(int x, int y) const;
  double total_length() const;

  void add(int x, int y, const tslab& material);
  // The colour is that of the face which it lays bare at its far end.
  void cut(int x, int y, const tslab& cut);

 private:
  struct tstack {
    std::array<tslab, most_slabs> slabs;
    std::size_t count = 0;
    void push(const tslab& slab);
  };
  // Few pixels have more than one.
  struct tpixel {
    tslab first;
    std::uint32_t deeper = 0;  // from 1
  };

  std::size_t index(int x, int y) const { return static_cast<std::size_t>(y) * width_ + x; }
  tstack load(const tpixel& pixel) const;
  void store(tpixel& pixel, const tstack& stack);

  int width_;
  std::vector<tpixel> pixels_;
  std::deque<std::array<tslab, most_slabs - 1>> deeper_;
};

}  // namespace kv
