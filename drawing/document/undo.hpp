#pragma once
// The last twenty steps of the work on a drawing. No command reports what it changes, so none can forget to: a step is
// found by comparing the objects with what they were after the step before.
//
// Selecting, highlights and operation stamps are no change; auxiliary marks and the arrows of a sequence belong to no
// step, and undo leaves them alone.
#include "common/records/telement.hpp"
#include "common/sequences/sequence_list.hpp"
#include "drawing/document/object.hpp"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <unordered_set>
#include <vector>

namespace kv {

class tdocument;

// All of an object but its elements.
struct tobject_data {
  tobject_type type = obj_none;
  std::uint8_t level = 0;
  double height = 0;
  std::int32_t id = 0, source = 0, derived = 0;
  std::string name;
  std::shared_ptr<const tparameters> parameters;  // which hardly any step changes
};

// An object as the newest step left it. It outlives the object, which undo may bring back.
struct tobject_memory {
  tdrawing_object* object = nullptr;  // null while it is deleted
  tobject_data data;
  std::vector<telement> elements;  // without auxiliary marks
  std::uint64_t revision = 0;
};

class tundo_history {
 public:
  static constexpr std::size_t most_steps = 20;

  bool empty() const { return steps_.empty(); }
  // Forgets all steps. The next one begins with what the objects are when end_step() is called first.
  void clear();
  // What has changed in the objects since the last call becomes the newest step; nothing becomes none. False when the
  // memory does not suffice: the steps before can't be undone then, either.
  bool end_step(tdocument& document);
  // Before an object leaves the document.
  void object_deleted(tdrawing_object& object);
  // Takes the newest step back. False when the memory does not suffice.
  bool undo(tdocument& document);

 private:
  using tmemory = std::shared_ptr<tobject_memory>;
  // So many elements, from a place on, stand where these were.
  struct telements_change {
    std::size_t at = 0, count = 0;
    std::vector<telement> before;
  };
  struct tchange {
    tmemory object;
    tobject_data before;
    telements_change elements;
  };
  struct tsequence_items {
    int number = 0;
    std::vector<tseq_item> items;
    std::unordered_set<std::int32_t> left;  // the objects that were among them and are no more
  };
  struct tstep {
    std::vector<tmemory> created, deleted;
    std::deque<tchange> changed;
    std::vector<tsequence_items> sequences;  // those that changed with the objects, as they were
    std::int32_t operation = 0;              // 0 when nothing but deletions has come

    bool empty() const { return created.empty() && deleted.empty() && changed.empty(); }
  };

  tstep changes_since_last_step(tdocument& document);
  void remember_new(tdrawing_object& object, tstep& step) const;
  void compare(tdrawing_object& object, tstep& step) const;
  void note_change(tdrawing_object& object, std::span<const telement> now, bool same_data, tstep& step) const;
  void stamp_new(tdrawing_object& object, const telements_change& change, tstep& step) const;
  std::vector<tsequence_items> changed_sequences(const tdocument& document);
  bool take_back(tdocument& document, const tstep& step);

  std::deque<tstep> steps_;
  bool begun_ = false;  // the objects' memories tell what the last step has left
  std::vector<tmemory> deleted_;
  std::vector<tsequence_items> sequences_;
  std::int32_t next_operation_ = 1;
};

}  // namespace kv
