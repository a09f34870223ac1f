#pragma once
// The objects of a document in their order. Finding one by position, id or name, and removing it, takes about the same
// short time however many there are.
#include "drawing/document/object.hpp"

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

class tobject_list {
 public:
  int count() const { return count_; }
  tdrawing_object* at(int position) const;            // null outside 1 to the count
  int position(const tdrawing_object& object) const;  // 0 when it is not in the list
  // The first in the list's order; null when none.
  tdrawing_object* find_id(std::int32_t id) const;
  tdrawing_object* find_name(std::string_view name) const;
  // The first of "prefix/0001", "prefix/0002" ..., from a number on, that no object has.
  std::string free_name(std::string_view prefix, int start);

  tdrawing_object& append(std::unique_ptr<tdrawing_object> object);
  void remove(tdrawing_object& object);
  void clear();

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

 private:
  // Objects by a key; those with the same one in the order of the list.
  template <class Key, Key (*key)(const tdrawing_object&)>
  struct tbefore {
    using is_transparent = void;
    bool operator()(const tdrawing_object* a, const tdrawing_object* b) const {
      const Key first = key(*a), second = key(*b);
      return first != second ? first < second : a->slot_ < b->slot_;
    }
    bool operator()(const tdrawing_object* a, const Key& b) const { return key(*a) < b; }
    bool operator()(const Key& a, const tdrawing_object* b) const { return a < key(*b); }
  };
  static std::int32_t id_of(const tdrawing_object& object) { return object.id_; }
  static std::string_view name_of(const tdrawing_object& object) { return object.name_; }
  using tids = std::set<tdrawing_object*, tbefore<std::int32_t, id_of>>;
  using tnames = std::set<tdrawing_object*, tbefore<std::string_view, name_of>>;
  friend class tdrawing_object;  // takes itself out of these two while its id or name changes

  void close_gaps();

  // A removed object leaves an empty slot. How many objects stand before a slot comes from partial sums: sums_[n]
  // counts those of the last slots up to the n-th, as many slots as the lowest bit of n says.
  std::vector<std::unique_ptr<tdrawing_object>> slots_;
  std::vector<int> sums_{0};
  int count_ = 0;
  tids ids_;
  tnames names_;
  // Numbers that free_name() found taken, by prefix; forgotten when a name becomes free.
  struct ttaken {
    int first = 0, next = 0;
  };
  std::map<std::string, ttaken, std::less<>> taken_;
};

}  // namespace kv
