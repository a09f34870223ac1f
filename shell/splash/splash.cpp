#include "shell/splash/splash.hpp"

#include "common/text/format.hpp"
#include "platform/base/program.hpp"
#include "platform/gui/pictures.hpp"
#include "shell/window/events.hpp"

#include <chrono>

namespace kv {

namespace {
tsplash* current_splash = nullptr;
const thook stays_above_the_window(tevent::started, [](tmain_window&) {
  if (current_splash) current_splash->bring_to_front();
});
const thook ends_with_the_window(tevent::closing, [](tmain_window&) { close_splash(); });
}  // namespace

tsplash::tsplash() : window_(make_picture_window([this] { close(); })) {
  current_splash = this;
  next_picture();
  if (shown_) timer_.emplace(std::chrono::seconds(3), [this] { next_picture(); });
}

tsplash::~tsplash() { current_splash = nullptr; }

void tsplash::next_picture() {
  const std::string name = "kelvo" + int_to_str(next_number_++);
  double scale = 1;
  std::optional<tbitmap> picture = read_bmp_file(program_file(name + ".bmp"));
  if (!picture) {
    scale = window_->display_scale();
    picture = vector_picture(name, scale);
  }
  if (!picture) return close();
  shown_ = true;
  window_->show(*picture, scale);
}

void tsplash::close() {
  shown_ = false;
  window_->hide();
  timer_.reset();
}

void close_splash() {
  if (current_splash) current_splash->close();
}

}  // namespace kv
