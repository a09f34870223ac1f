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

bool toutlines::recall(const tdrawing_object& contour, double room, const std::function<bool()>& find_out) const {
  const std::pair key(&contour, room);
  if (const auto known = known_.find(key); known != known_.end()) return known->second;
  return known_[key] = find_out();
}

}  // namespace kv
