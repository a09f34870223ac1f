#pragma once
// What the engine's statuses do to the drawing and its picture.
#include "drawing/construction/items.hpp"
#include "drawing/view/view.hpp"

namespace kv {

// Lives for one drain. Highlights and transient elements are no change of the drawing.
class tdrawing_changes {
 public:
  explicit tdrawing_changes(tgraphic_view& view) : view_(view) {}

  // False for a status that needs the operator or the engine instead.
  bool apply(const tstatus& status);
  int error() const { return error_; }  // 8 when the memory did not suffice

 private:
  void erase(const telement& element);
  void add(const telement& element);
  void replace(const tinter_item& item);
  void set_highlight(const tinter_item& pick, bool on);
  void remove_transient(int most);

  tgraphic_view& view_;
  int error_ = 0;
};

}  // namespace kv
