#pragma once
// The bar that shows how far a transfer is.
#include "companions/transfer/engine/transfer.hpp"
#include "platform/gui/canvas.hpp"

#include <string>

namespace kv {

struct tprogress_bar {
  ttransfer_state state;
  bool sending = false, tcp = false;

  // "40%" of what is sent, "3K" that have come.
  std::string text() const;
  // Green on a serial line, red while that is held, amber on TCP.
  void draw(tcanvas& canvas) const;
};

std::string kilobytes_text(std::int64_t bytes);

}  // namespace kv
