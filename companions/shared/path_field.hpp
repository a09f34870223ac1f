#pragma once
// A field that shows a path. It can't show every letter, so the path itself counts until the operator changes the text.
#include "platform/dialogs/dialog.hpp"
#include "platform/files/path.hpp"

namespace kv {

class tpath_field {
 public:
  explicit tpath_field(int id) : id_(id) {}

  void set(tdialog& dialog, const tpath& path) {
    shown_ = path;
    dialog.set_text(id_, path.text());
  }

  tpath get(const tdialog& dialog) const {
    const std::string text = dialog.text(id_);
    return text == shown_.text() ? shown_ : tpath::from_text(text);
  }

 private:
  int id_;
  tpath shown_;
};

}  // namespace kv
