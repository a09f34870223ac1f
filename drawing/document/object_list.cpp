#include "drawing/document/object_list.hpp"

#include <bit>
#include <utility>

namespace kv {

namespace {
constexpr std::size_t lowest_bit(std::size_t n) { return n & (~n + 1); }
}  // namespace

tdrawing_object* tobject_list::at(int position) const {
  if (position < 1 || position > count_) return nullptr;
  if (slots_.size() == static_cast<std::size_t>(count_)) return slots_[static_cast<std::size_t>(position) - 1].get();
  std::size_t slot = 0;
  for (std::size_t step = std::bit_floor(slots_.size()); step > 0; step /= 2) {
    if (slot + step > slots_.size() || sums_[slot + step] >= position) continue;
    slot += step;
    position -= sums_[slot];
  }
  return slots_[slot].get();
}

int tobject_list::position(const tdrawing_object& object) const {
  if (object.list_ != this) return 0;
  int position = 0;
  for (std::size_t n = object.slot_ + 1; n > 0; n -= lowest_bit(n)) position += sums_[n];
  return position;
}

tdrawing_object* tobject_list::find_id(std::int32_t id) const {
  auto found = ids_.lower_bound(id);
  return found != ids_.end() && (*found)->id_ == id ? *found : nullptr;
}

tdrawing_object* tobject_list::find_name(std::string_view name) const {
  auto found = names_.lower_bound(name);
  return found != names_.end() && (*found)->name_ == name ? *found : nullptr;
}

std::string tobject_list::free_name(std::string_view prefix, int start) {
  ttaken& taken = taken_[std::string(prefix)];
  if (start < taken.first || start > taken.next) taken = {start, start};
  for (;; ++taken.next) {
    const std::string number = '/' + object_number(taken.next);
    const std::string name = std::string(prefix.substr(0, tdrawing_object::longest_name - number.size())) + number;
    if (!find_name(name)) return name;
  }
}

tdrawing_object& tobject_list::append(std::unique_ptr<tdrawing_object> object) {
  tdrawing_object& added = *object;
  slots_.push_back(std::move(object));
  ++count_;
  added.list_ = this;
  added.slot_ = slots_.size() - 1;
  try {
    int sum = 1;
    for (std::size_t below = 1; below < lowest_bit(slots_.size()); below *= 2) sum += sums_[slots_.size() - below];
    sums_.push_back(sum);
    ids_.insert(&added);
    names_.insert(&added);
  } catch (...) {
    remove(added);
    throw;
  }
  return added;
}

void tobject_list::remove(tdrawing_object& object) {
  ids_.erase(&object);
  names_.erase(&object);
  taken_.clear();
  for (std::size_t n = object.slot_ + 1; n < sums_.size(); n += lowest_bit(n)) --sums_[n];
  slots_[object.slot_].reset();
  --count_;
  while (!slots_.empty() && !slots_.back()) slots_.pop_back();
  sums_.resize(slots_.size() + 1);
  if (slots_.size() / 2 > static_cast<std::size_t>(count_)) close_gaps();
}

void tobject_list::clear() {
  ids_.clear();
  names_.clear();
  taken_.clear();
  slots_.clear();
  sums_.resize(1);
  count_ = 0;
}

// The order stays, and with it that of ids_ and names_.
void tobject_list::close_gaps() {
  std::erase(slots_, nullptr);
  sums_.resize(slots_.size() + 1);
  for (std::size_t n = 1; n <= slots_.size(); ++n) {
    sums_[n] = static_cast<int>(lowest_bit(n));
    slots_[n - 1]->slot_ = n - 1;
  }
}

}  // namespace kv
