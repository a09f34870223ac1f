#include "shell/window/open_service.hpp"

#include "common/text/format.hpp"
#include "platform/gui/application.hpp"
#include "shell/window/dispatch.hpp"
#include "shell/window/modes.hpp"

#include <deque>
#include <map>
#include <optional>

namespace kv {

namespace {

auto& openers() {
  static std::map<std::string, void (*)(tmain_window&, const tpath&)> all;
  return all;
}

struct twaiting_work {
  std::deque<std::function<void()>> queue;
  std::optional<ttimer> looks_again;  // for dialogs that no command has opened
};

void run_waiting_work(tmain_window& main) {
  twaiting_work& waiting = main.state<twaiting_work>();
  while (!waiting.queue.empty() && !modal_dialog_open() && !drawing_question_open(main)) {
    const auto work = std::move(waiting.queue.front());
    waiting.queue.pop_front();
    const tactivity activity(main);
    work();
  }
  using namespace std::chrono_literals;
  if (waiting.queue.empty()) waiting.looks_again.reset();
  else if (!waiting.looks_again) waiting.looks_again.emplace(500ms, [&main] { run_waiting_work(main); });
}

}  // namespace

tfile_opener::tfile_opener(std::string_view extension, void (*open)(tmain_window&, const tpath&)) {
  openers()[lower_str(extension)] = open;
}

void serve_file(tmain_window& main, const tpath& file) {
  if (!openers().contains(lower_str(file.extension()))) return;
  when_operator_is_free(main, [&main, file] {
    interrupt_commands(main);
    open_file_as(main, file.extension(), file);
  });
}

void open_file_as(tmain_window& main, std::string_view extension, const tpath& file) {
  const auto found = openers().find(lower_str(extension));
  if (found != openers().end()) {
    const tactivity activity(main);
    found->second(main, file);
  }
  handler_done(main);
}

void when_operator_is_free(tmain_window& main, std::function<void()> work) {
  main.state<twaiting_work>().queue.push_back(std::move(work));
  run_waiting_work(main);
}

void resume_waiting_work(tmain_window& main) {
  if (!main.state<twaiting_work>().queue.empty()) post([&main] { run_waiting_work(main); });
}

}  // namespace kv
