#include "cam/milling/frame/outlines.hpp"

namespace kv {

std::vector<toutlines::toutline> toutlines::boxed(std::span<tdrawing_object* const> contours) {
  std::vector<toutline> outlines;
  for (const tdrawing_object* contour : contours) outlines.push_back({contour, contour->bounds()});
  return outlines;
}

toutlines::toutlines(std::span<tdrawing_object* const> contours) : outlines_(boxed(contours)), tree_(outlines_) {}

std::vector<const tdrawing_object*> toutlines::near(const tbox& box) const {
  std::vector<const tdrawing_object*> found;
  for (std::size_t i = tree_.next(box, 0); i < outlines_.size(); i = tree_.next(box, i + 1))
    found.push_back(outlines_[i].contour);
  return found;
}

}  // namespace kv
