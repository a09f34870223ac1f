#pragma once
// What a command in progress has put into the drawing only to be seen, while the drawing is written to its file.
#include "drawing/document/document.hpp"

#include <vector>

namespace kv {

class thidden_marks {
 public:
  // Highlights and transient elements leave the drawing, and come back to their places. Neither is a modification.
  void hide(tdocument& document);
  void put_back(tdocument& document);

 private:
  struct tmarked {
    std::int32_t object_id = 0;
    int index = 0;
    telement element;
  };
  std::vector<tmarked> marked_;
};

}  // namespace kv
