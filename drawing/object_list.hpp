#pragma once
// The objects of a document in their order: found by position, id and name, and removed, in about the same short time
// however many there are.
#include "drawing/object.hpp"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

namespace kv {

class tobject_list {
 public:
  int count() const { return count_; }
  tdrawing_object* at(int position) const;            // null outside 1 to count
  int position(const tdrawing_object& object) const;  // 0 when it is not in the list
  // The first in the list's order.
  tdrawing_object* find_id(std::int32_t id) const;
  tdrawing_object* find_name(std::string_view name) const;

  class titerator {
   public:
    titerator(const tobject_list& list, int position) : list_(list), position_(position) {}
    tdrawing_object& operator*() const { return *list_.at(position_); }
    titerator& operator++() { return ++position_, *this; }
    bool operator==(const titerator& other) const { return position_ == other.position_; }

   private:
    const tobject_list& list_;
    int position_;
  };
  titerator begin() const { return {*this, 1}; }
  titerator end() const { return {*this, count_ + 1}; }

  tdrawing_object& append(std::unique_ptr<tdrawing_object> object);
  void remove(tdrawing_object& object);
  void clear();

 private:
  // Objects by a key, and those with the same one in the order of the list.
  template <class Key, Key (*key)(const tdrawing_object&)>
  struct tbefore {
    using is_transparent = void;
    bool operator()(const tdrawing_object* a, const tdrawing_object* b) const {
      return key(*a) != key(*b) ? key(*a) < key(*b) : a->slot_ < b->slot_;
    }
    bool operator()(const tdrawing_object* a, const Key& b) const { return key(*a) < b; }
    bool operator()(const Key& a, const tdrawing_object* b) const { return a < key(*b); }
  };
  static std::int32_t id_of(const tdrawing_object& object) { return object.id_; }
  static std::string_view name_of(const tdrawing_object& object) { return object.name_; }

  friend class tdrawing_object;  // takes itself out while its id or name changes

  std::vector<std::unique_ptr<tdrawing_object>> slots_;
  std::set<tdrawing_object*, tbefore<std::int32_t, id_of>> ids_;
  std::set<tdrawing_object*, tbefore<std::string_view, name_of>> names_;
  int count_ = 0;
};

}  // namespace kv
