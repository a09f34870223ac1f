#pragma once
// GNOME fastens a modal dialog to the middle of its window, over the part whose measures are being typed.
#include <QByteArray>
#include <QObject>

namespace kv {

bool on_gnome();

// On Wayland it does so when it is told that the dialog is modal. The toolkit looks only while it starts whether it may
// tell that; programs that are started later shall not find out.
class tuntold_modality {
 public:
  tuntold_modality();
  ~tuntold_modality();
  tuntold_modality(const tuntold_modality&) = delete;
  tuntold_modality& operator=(const tuntold_modality&) = delete;

 private:
  const QByteArray before_;
};

// On X11 it lets tool windows be moved, and keeps them above their window as well.
bool desktop_fastens_dialogs();

// Filters the events of the application on such a desktop.
class tloose_dialogs : public QObject {
 protected:
  bool eventFilter(QObject*, QEvent*) override;
};

}  // namespace kv
