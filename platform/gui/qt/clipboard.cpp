#include "platform/gui/clipboard.hpp"

#include "platform/gui/qt/text.hpp"

#include <QClipboard>
#include <QGuiApplication>

namespace kv {

int copy_to_clipboard(std::string_view text) {
  constexpr int no_room = 8;
  // Other programs end their lines with LF alone.
  const QString copied = to_qt(text).replace("\r\n", "\n");
  QGuiApplication::clipboard()->setText(copied);
  return QGuiApplication::clipboard()->text() == copied ? 0 : no_room;
}

std::string clipboard_text() {
  return from_qt(QGuiApplication::clipboard()->text().replace("\r\n", "\n").replace("\n", "\r\n"));
}

}  // namespace kv
