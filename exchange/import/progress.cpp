#include "exchange/import/progress.hpp"

#include "common/text/format.hpp"

namespace kv {

namespace {
constexpr int line_counter = 100, element_counter = 101;
constexpr std::chrono::milliseconds pause{100};
}  // namespace

timport_progress::timport_progress(tgraphic_view& view, std::string_view dialog, std::string_view caption)
    : view_(view) {
  view_.open_status_dialog(dialog, caption);
  due_ = std::chrono::steady_clock::now() + pause;
}

timport_progress::~timport_progress() {
  show();
  view_.close_status_dialog();
}

void timport_progress::count_lines(int lines) {
  lines_ = lines;
  show_when_due();
}

void timport_progress::count_elements(std::size_t elements) {
  elements_ = elements;
  show_when_due();
}

void timport_progress::show_when_due() {
  if (std::chrono::steady_clock::now() < due_) return;
  show();
  view_.input_pending();  // lets the window be painted, while what the operator does waits
  due_ = std::chrono::steady_clock::now() + pause;
}

void timport_progress::show() {
  if (lines_ > 0) view_.set_status_dialog_item(line_counter, int_to_str(lines_));
  view_.set_status_dialog_item(element_counter, int_to_str(static_cast<std::int64_t>(elements_)));
}

}  // namespace kv
