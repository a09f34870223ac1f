#include "shell/simulator/pictures/slabs.hpp"

#include <algorithm>

namespace kv {

namespace {
// What is thinner is left over from rounding: the floor of a cut that ends on the bottom of the stock.
constexpr float film = 0.001F;
// A cut that ends no deeper only runs along a face, which keeps its colour.
constexpr float graze = 0.0001F;
}  // namespace

tslab_image::tslab_image(tpixels size)
    : width_(size.width), pixels_(static_cast<std::size_t>(size.width) * size.height) {}

void tslab_image::tstack::push(const tslab& slab) {
  if (count < most_slabs && slab.far - slab.near > film) slabs[count++] = slab;
}

tslab_image::tstack tslab_image::load(const tpixel& pixel) const {
  tstack stack;
  stack.push(pixel.first);
  if (pixel.deeper != 0)
    for (const tslab& slab : deeper_[pixel.deeper - 1]) stack.push(slab);
  return stack;
}

void tslab_image::store(tpixel& pixel, const tstack& stack) {
  pixel.first = stack.slabs[0];
  if (pixel.deeper == 0 && stack.count > 1) {
    deeper_.emplace_back();
    pixel.deeper = static_cast<std::uint32_t>(deeper_.size());
  }
  if (pixel.deeper != 0) std::copy(stack.slabs.begin() + 1, stack.slabs.end(), deeper_[pixel.deeper - 1].begin());
}

std::vector<tslab> tslab_image::slabs(int x, int y) const {
  const tstack stack = load(pixels_[index(x, y)]);
  return {stack.slabs.begin(), stack.slabs.begin() + stack.count};
}

double tslab_image::total_length() const {
  double length = 0;
  for (const tpixel& pixel : pixels_)
    for (const tslab& slab : load(pixel).slabs) length += slab.far - slab.near;
  return length;
}

void tslab_image::add(int x, int y, const tslab& material) {
  tpixel& pixel = pixels_[index(x, y)];
  const tstack before = load(pixel);
  tstack after;
  tslab joined = material;
  std::size_t i = 0;
  for (; i < before.count && before.slabs[i].far < joined.near - film; ++i) after.push(before.slabs[i]);
  for (; i < before.count && before.slabs[i].near <= joined.far + film; ++i) {
    const tslab& met = before.slabs[i];
    if (met.near <= joined.near) joined.near = met.near, joined.colour = met.colour;
    joined.far = std::max(joined.far, met.far);
  }
  after.push(joined);
  for (; i < before.count; ++i) after.push(before.slabs[i]);
  store(pixel, after);
}

void tslab_image::cut(int x, int y, const tslab& cut) {
  tpixel& pixel = pixels_[index(x, y)];
  if (cut.far <= pixel.first.near + graze) return;
  const tstack before = load(pixel);
  tstack after;
  for (std::size_t i = 0; i < before.count; ++i) {
    const tslab& slab = before.slabs[i];
    if (cut.far <= slab.near + graze || cut.near >= slab.far - graze) {
      after.push(slab);
      continue;
    }
    // Where a ray only touches the cut, the material stays whole.
    if (cut.far - cut.near <= film && cut.near > slab.near + film) return;
    after.push({slab.near, cut.near, slab.colour});
    after.push({cut.far, slab.far, cut.colour});
  }
  store(pixel, after);
}

}  // namespace kv
