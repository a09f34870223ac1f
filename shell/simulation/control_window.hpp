#pragma once
// Stands beside a running simulation: what the machine's control would show, and the buttons that steer it.
#include "platform/gui/window.hpp"
#include "shell/simulator/player/player.hpp"
#include "shell/window/main_window.hpp"

#include <functional>
#include <memory>

namespace kv {

enum class tcontrol_order { speed, step, single_step, pause, restart, end };

class tcontrol_window : private tdialog_program, private twindow_program {
 public:
  // Speed and step come with their value. The window must outlast the call.
  using torders = std::function<void(tcontrol_order, int value)>;
  tcontrol_window(tmain_window&, const tplayer&, int speed, int step, torders);

  void show_readout();

 private:
  bool notice(tdialog&, int id, tnotice) override;
  void closed() override { orders_(tcontrol_order::end, 0); }

  tmain_window& main_;
  const tplayer& player_;
  torders orders_ = [](tcontrol_order, int) {};
  std::unique_ptr<twindow> window_;
};

}  // namespace kv
