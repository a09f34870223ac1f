#pragma once
// The main window's side of the dialog that edits the elements of a path one by one.
#include "drawing/view/view.hpp"
#include "shell/path_picks/element_data.hpp"

#include <functional>

namespace kv {

// Stands on one element, which is highlighted meanwhile. It visits lines, arcs and helices, but for the first and the
// last of a wire-EDM path; behind the last comes the first.
class telement_walk {
 public:
  // At the element, or at the next one that can be edited.
  telement_walk(tgraphic_view& view, telement_edit& edit, int element);
  ~telement_walk() { highlight(false); }
  telement_walk(const telement_walk&) = delete;
  telement_walk& operator=(const telement_walk&) = delete;

  // False when no element can be edited; nothing else may be asked then.
  bool has_element() const { return element_ != 0; }
  // 1 to the next, -1 to the one before.
  void step(int direction);
  const telement_data& read();
  // Gives the element what `change` makes of its data, and `to_the_end` each behind it what that makes of its own. In
  // a helix the later passes over the same line get it, too.
  void write(bool to_the_end, const std::function<void(telement_data&, tedited_element)>& change);

 private:
  bool is_editable(int element) const;
  int next_editable(int from, int direction) const;
  void highlight(bool on);

  tgraphic_view& view_;
  telement_edit& edit_;
  int element_ = 0;
};

}  // namespace kv
