#pragma once
// Mouse cursors by name, drawn so that they are seen on any ground.
#include <QCursor>

#include <string_view>

namespace kv {

// "wait", "arrow", "cross", or "cross" and a sign beside it: "cross circle". An unknown sign is left out.
// Its picture has `scale` times the usual pixels each way.
QCursor find_cursor(std::string_view name, double scale);

}  // namespace kv
