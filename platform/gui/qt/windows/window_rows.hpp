#pragma once
// The rows of a window that has bars.
#include <QWidget>

namespace kv {

class twindow;

enum class twindow_row { buttons, content, status };
void put_in_row(twindow&, twindow_row, QWidget*, int column = 0);
// The room between the bars; the whole window when it has none.
QWidget& content_of(twindow&);

}  // namespace kv
