#pragma once
// What shows an open dialog. The dialog keeps the state and answers its program, with a window and without one; a view
// is told what has changed, reads it from the dialog, and acts as the operator on it.
#include "platform/dialogs/dialog.hpp"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace kv {

class tdialog_view {
 public:
  virtual ~tdialog_view() = default;

  virtual void caption_changed() {}
  virtual void text_changed(int /*id*/) {}
  virtual void usable_changed() {}  // something is shown, hidden, enabled or disabled
  virtual void check_changed(int /*id*/) {}
  virtual void entry_added(int /*id*/, int /*entry*/) {}
  virtual void entry_removed(int /*id*/, int /*entry*/) {}
  virtual void entries_cleared(int /*id*/) {}
  virtual void selection_changed(int /*id*/) {}
  virtual void entry_selection_changed(int /*id*/, int /*entry*/) {}
  virtual void position_changed(int /*id*/) {}
  virtual void focus_changed() {}
  virtual void ended() {}

  // What the dialog itself knows nothing of.
  virtual void select_text(int /*id*/) {}
  virtual int top_entry(int /*id*/, int set_last) const { return set_last; }
  virtual void set_top_entry(int /*id*/, int /*entry*/) {}
  virtual void set_picture(int /*id*/, std::string_view /*name*/) {}
  virtual void draw(int /*id*/) {}
  virtual std::string clipboard() const;
  virtual twindow* dialog_window() { return nullptr; }
};

class tviewed_dialog : public tdialog {
 public:
  virtual void open() = 0;  // lets the program set it up
  virtual std::optional<int> result() const = 0;
};
std::unique_ptr<tviewed_dialog> make_viewed_dialog(const tdialog_description&, tdialog_program&, tdialog_view&);

}  // namespace kv
