#pragma once
// On Wayland the desktop moves a list that finds no room below its field, maybe under the mouse. There the click that
// has opened it would choose an entry. It does so only when the mouse has been dragged over the list.
// A list stands still while the mouse moves over it, so that what is clicked is chosen.
#include <QObject>
#include <QPoint>

#include <optional>

namespace kv {

// Filters the events of the application.
class topening_click : public QObject {
 protected:
  bool eventFilter(QObject*, QEvent*) override;

 private:
  bool opens_ = false;           // the mouse was pressed outside the list
  std::optional<QPoint> start_;  // where the list has met the mouse
};

}  // namespace kv
