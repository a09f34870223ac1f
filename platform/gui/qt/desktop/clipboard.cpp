#include "platform/gui/clipboard.hpp"

#include "platform/base/faults.hpp"
#include "platform/gui/qt/painting/canvas.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QClipboard>
#include <QGuiApplication>
#include <QImage>

namespace kv {

namespace {}

int copy_to_clipboard(std::string_view text) {
  // Other programs end their lines with LF alone.
  const QString copied = to_qt(text).replace("\r\n", "\n");
  QGuiApplication::clipboard()->setText(copied);
  return QGuiApplication::clipboard()->text() == copied ? 0 : fault::no_memory;
}

int copy_to_clipboard(const tbitmap& picture) {
  const QImage copied = image_on(picture).copy();
  QGuiApplication::clipboard()->setImage(copied);
  return !copied.isNull() && QGuiApplication::clipboard()->image().size() == copied.size() ? 0 : fault::no_memory;
}

std::string clipboard_text() {
  return from_qt(QGuiApplication::clipboard()->text().replace("\r\n", "\n").replace("\n", "\r\n"));
}

}  // namespace kv
