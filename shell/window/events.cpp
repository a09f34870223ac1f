#include "shell/window/events.hpp"

#include <algorithm>
#include <map>
#include <vector>

namespace kv {

namespace {
auto& hooks() {
  static std::map<tevent, std::vector<void (*)(tmain_window&)>> all;
  return all;
}

auto& close_questions() {
  static std::vector<bool (*)(tmain_window&)> all;
  return all;
}
}  // namespace

thook::thook(tevent event, void (*handler)(tmain_window&)) { hooks()[event].push_back(handler); }

void announce(tmain_window& main, tevent event) {
  for (const auto handler : hooks()[event]) handler(main);
}

tclose_question::tclose_question(bool (*may_close)(tmain_window&)) { close_questions().push_back(may_close); }

bool agrees_to_close(tmain_window& main) {
  return std::ranges::all_of(close_questions(), [&](auto may_close) { return may_close(main); });
}

}  // namespace kv
