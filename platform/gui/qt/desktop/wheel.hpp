#pragma once
// In the lists, fields with arrows and sliders of every window, a turn of the wheel changes only what the operator has
// gone to before, by a click or a key. It takes the keyboard from nobody.
#include <QObject>

namespace kv {

// Filters the events of the application.
class tcalm_wheel : public QObject {
 protected:
  bool eventFilter(QObject*, QEvent*) override;

 private:
  bool is_reached(Qt::FocusReason reason) const;

  bool tabbed_ = false;  // the operator's last key or click was Tab
};

}  // namespace kv
