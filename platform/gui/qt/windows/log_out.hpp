#pragma once
// The end of the desktop's session, before which the operator is asked to save.
#include "platform/gui/desktop_refusal.hpp"
#include "platform/gui/qt/windows/window.hpp"

#include <optional>

class QSessionManager;

namespace kv {

class tlog_out : public QObject {
 public:
  tlog_out();

 private:
  void ask(QSessionManager&);
  void timerEvent(QTimerEvent*) override;

  std::optional<tdesktop_refusal> refusal_;
};

}  // namespace kv
