#pragma once
// Pictures by name: a file "pictures/NAME.svg" (or .png, .bmp) of the program folder, else a drawing of the system.
// Of its own there are "ok", "cancel", "abort", "retry", "ignore", "yes", "no", "help" for buttons and "stop",
// "question", "exclamation", "information" for messages; the others serve file dialogs.
#include <QIcon>
#include <QPixmap>

#include <string_view>

class QWidget;

namespace kv {

// Null when there is none.
QIcon find_picture(std::string_view name);
// As it stands in a dialog: a file in its own size, a drawing a little higher than two lines of text.
QPixmap picture_for(const QWidget&, std::string_view name);

}  // namespace kv
