#pragma once
// The small picture that a drawing's file holds, in a drawn control of a dialog.
#include "platform/base/bitmap.hpp"
#include "platform/dialogs/dialog.hpp"

#include <optional>

namespace kv {

class tpreview {
 public:
  static constexpr int control = 110;

  void show(tdialog&, const tpath& drawing);
  // A sign for "none" when the file has no picture, or none was shown yet.
  void draw(tcanvas&) const;

 private:
  std::optional<tbitmap> picture_;
};

}  // namespace kv
