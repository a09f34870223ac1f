#include "drawing/document/undo.hpp"

#include "common/sequences/sequence_files.hpp"
#include "drawing/document/copies.hpp"
#include "drawing/document/document.hpp"
#include "drawing/document/within_memory.hpp"

#include <algorithm>
#include <limits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace kv {

namespace {
constexpr std::size_t most_entries = 20;

constexpr bool keeps_copies(toper_undo operation) { return operation == ou_delete || operation == ou_modif; }
}  // namespace

void tdocument::push_undo(toper_undo operation) {
  if (undo_ring_.size() == most_entries) undo_ring_.pop_front();
  if (operation != ou_delete) start_operation();
  tundo_entry& entry = undo_ring_.emplace_back();
  entry.operation = operation;
  if (operation != ou_delete) entry.number = counters.operation;
  if (keeps_copies(operation)) entry.copies.push_back(std::make_unique<tdrawing_object>("", tt_cons));
}

// An element's stamp has 16 bits, and a drawing worked on for years gets beyond them.
void tdocument::start_operation() {
  if (counters.operation < 0 || counters.operation >= std::numeric_limits<std::uint16_t>::max()) renumber_operations();
  ++counters.operation;
}

void tdocument::renumber_operations() {
  std::unordered_map<std::int32_t, std::int32_t> numbers;
  std::unordered_set<std::int32_t> orderings;  // what they made becomes construction elements again
  counters.operation = 0;
  for (tundo_entry& entry : undo_ring_) {
    if (entry.number == 0) continue;
    if (entry.operation == ou_ordena) orderings.insert(entry.number);
    entry.number = numbers[entry.number] = ++counters.operation;
  }
  auto renumbered = [&](std::int32_t number) {
    auto found = numbers.find(number);
    return found != numbers.end() ? found->second : 0;
  };
  auto renumber = [&](tdrawing_object& object) {
    const bool stamped = is_loose(object) || orderings.contains(object.operation_number);
    object.operation_number = renumbered(object.operation_number);
    if (!stamped) return;
    for (int i = 1; i <= object.element_count(); ++i) {
      telement element = object.get_element(i);
      set_element_stamp(element, static_cast<std::uint16_t>(renumbered(element_stamp(element))));
      object.put_element(i, element);
    }
  };
  for (tdrawing_object& object : objects_) renumber(object);
  for (tundo_entry& entry : undo_ring_)
    for (auto& copy : entry.copies) renumber(*copy);
}

bool tdocument::keep_object(const tdrawing_object& object) {
  if (!undo_copy_tail()) return false;
  auto& copies = undo_ring_.back().copies;
  const std::size_t before = copies.size();
  for (const tdrawing_object* link = &root_object(object); link; link = link->derived_link()) {
    auto copy = copy_object(*link);
    if (copy && within_memory([&] { copies.push_back(std::move(copy)); })) continue;
    copies.resize(before);
    return false;
  }
  return true;
}

bool tdocument::keep_elements(const tdrawing_object& owner, std::span<const telement> elements) {
  if (!undo_copy_tail()) return false;
  auto& copies = undo_ring_.back().copies;
  if (owner.type != tt_amar) return copies.front()->append_elements(elements);
  auto add_tie = [&] {
    copies.push_back(std::make_unique<tdrawing_object>(owner.name(), owner.type, owner.id()));
    copy_object_data(*copies.back(), owner);
  };
  if (copies.back()->id() != owner.id() && !within_memory(add_tie)) return false;
  return copies.back()->append_elements(elements);
}

bool tdocument::push_change(const tdrawing_object& object) {
  push_undo(ou_modif);
  if (keep_object(object)) return true;
  drop_undo();
  return false;
}

void tdocument::drop_undo() { undo_ring_.pop_back(); }

tdrawing_object* tdocument::undo_copy_tail() {
  const bool none = undo_ring_.empty() || undo_ring_.back().copies.empty();
  return none ? nullptr : undo_ring_.back().copies.back().get();
}

const tundo_entry& tdocument::newest_undo_entry() const {
  static const tundo_entry none;
  return undo_ring_.empty() ? none : undo_ring_.back();
}

void tdocument::clear_undo_ring() {
  undo_ring_.clear();
  counters.operation = 0;
}

int tdocument::undo_last() {
  if (undo_ring_.empty()) return 0;
  tundo_entry entry = std::move(undo_ring_.back());
  undo_ring_.pop_back();

  bool complete = true;
  if (entry.operation == ou_constr || entry.operation == ou_modif) remove_made(entry.number);
  if (entry.operation == ou_ordena) complete = explode_made(entry.number);
  const int before = object_count();
  for (auto& copy : entry.copies) complete = put_back(std::move(copy)) && complete;
  for (int i = before + 1; i <= object_count(); ++i) resolve_object_links(*object_at(i));
  return complete ? 0 : 8;
}

// By id, since an object may go with the chain of another.
std::vector<std::int32_t> tdocument::made_by(std::int32_t operation) const {
  std::vector<std::int32_t> ids;
  for (const tdrawing_object& object : objects_)
    if (object.operation_number == operation && object.type != tt_cons) ids.push_back(object.id());
  return ids;
}

void tdocument::remove_made(std::int32_t operation) {
  for (tdrawing_object& object : objects_)
    if (is_loose(object))
      object.remove_elements_if([&](const telement& element) { return element_stamp(element) == operation; });
  for (std::int32_t id : made_by(operation)) {
    tdrawing_object* object = find_object_by_id(id);
    if (!object || (object->type == tt_amar && object->element_count() > 0)) continue;
    if (object->type == tt_usin) remove_object_from_sequences(*sequences_, name_, id);
    delete_object(*object);
  }
}

bool tdocument::explode_made(std::int32_t operation) {
  bool complete = true;
  for (std::int32_t id : made_by(operation))
    if (tdrawing_object* object = find_object_by_id(id))
      complete = explode_to_construction(*this, *object, false) && complete;
  return complete;
}

bool tdocument::put_back(std::unique_ptr<tdrawing_object> copy) {
  tdrawing_object* owner = copy->type == tt_cons   ? &construction()
                           : copy->type == tt_amar ? find_object_by_id(copy->id())
                                                   : nullptr;
  if (owner) return copy_elements(*copy, 1, copy->element_count(), *owner, owner->element_count() + 1);
  set_modified();
  return within_memory([&] { objects_.append(std::move(copy)); });
}

}  // namespace kv
