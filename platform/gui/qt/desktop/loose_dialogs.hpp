#pragma once
// On X11, GNOME fastens a modal dialog to the middle of its window, over the part whose measures are being typed. It
// lets tool windows be moved, and keeps them above their window as well.
#include <QObject>

namespace kv {

bool desktop_fastens_dialogs();

// Filters the events of the application on such a desktop.
class tloose_dialogs : public QObject {
 protected:
  bool eventFilter(QObject*, QEvent*) override;
};

}  // namespace kv
