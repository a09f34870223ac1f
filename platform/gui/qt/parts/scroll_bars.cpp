#include "platform/gui/scroll_bars.hpp"

#include "platform/gui/qt/desktop/loop.hpp"
#include "platform/gui/qt/windows/window_rows.hpp"

#include <QScrollBar>

#include <algorithm>
#include <utility>

namespace kv {
namespace {

void set_bar(QScrollBar& bar, int position, int most) {
  const QSignalBlocker silent(bar);
  bar.setRange(0, most);
  bar.setPageStep(std::max(1, most / 10));
  bar.setValue(position);
  bar.setEnabled(most > 0);
}

class tqt_scroll_bars : public tscroll_bars, QObject {
 public:
  tqt_scroll_bars(twindow& window, const std::function<void(tscreen_point)>& moved) {
    put_in_row(window, twindow_row::status, across_);
    put_in_row(window, twindow_row::content, down_, 1);
    for (QScrollBar* bar : {across_, down_})
      connect(bar, &QScrollBar::valueChanged, this, [this, moved] {
        tell_program([moved, position = tscreen_point{across_->value(), down_->value()}] { moved(position); });
      });
  }

  void set(tscreen_point position, tscreen_point most) override {
    set_bar(*across_, position.x, most.x);
    set_bar(*down_, position.y, most.y);
  }

 private:
  QScrollBar* across_ = new QScrollBar(Qt::Horizontal);
  QScrollBar* down_ = new QScrollBar(Qt::Vertical);
};

}  // namespace

std::unique_ptr<tscroll_bars> make_scroll_bars(twindow& window, std::function<void(tscreen_point)> moved) {
  return std::make_unique<tqt_scroll_bars>(window, moved);
}

}  // namespace kv
