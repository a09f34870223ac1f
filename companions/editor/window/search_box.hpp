#pragma once
// The box in which the operator finds, or finds and replaces. It stays open beside the text.
#include "common/dialogs/ui.hpp"
#include "companions/editor/text/search.hpp"
#include "platform/gui/window.hpp"

#include <functional>
#include <memory>

namespace kv {

class tsearch_box : private tdialog_program, private twindow_program {
 public:
  enum class twish { find, replace, replace_all, leave };  // it hides itself before it asks for the last
  using ttaker = std::function<void(twish, const tsearch&, const std::string& replacement)>;

  tsearch_box(tui&, twindow& parent, bool replaces, ttaker);
  // Without a text it keeps the one that it has.
  void show(std::optional<std::string_view> wanted);
  void hide() { window_->hide(); }
  tdialog& dialog() { return *window_->dialog(); }
  twindow& window() { return *window_; }

 private:
  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;

  const ttaker taker_;
  std::unique_ptr<twindow> window_;
};

}  // namespace kv
