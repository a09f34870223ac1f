#include "devtools/drive/driver.hpp"

#include "platform/base/codepage.hpp"
#include "platform/gui/application.hpp"
#include "shell/window/events.hpp"
#include "shell/window/modes.hpp"

#include <algorithm>
#include <cctype>
#include <iostream>
#include <map>

namespace kv {

namespace {

const tpath start_folder = current_folder();

auto& handlers() {
  static std::map<std::string, tsteps::thandler> all;
  return all;
}

void do_step(tdriver& driver, const std::string& line) {
  const std::string name = line.substr(0, line.find(' '));
  if (name == "echo") return print(line.substr(std::min(line.size(), name.size() + 1)));
  const auto found = handlers().find(name);
  if (found == handlers().end()) throw tstep_error("unknown step " + name);
  found->second(driver, {line, split_words(std::string_view(line).substr(name.size()))});
}

}  // namespace

const std::string& tdrive_step::word(std::size_t i) const {
  if (i >= words.size()) throw tstep_error("a word is missing");
  return words[i];
}

bool tdrive_step::has(std::string_view option) const { return std::ranges::count(words, option) > 0; }

tsteps::tsteps(std::initializer_list<std::pair<const std::string, thandler>> steps) { handlers().insert(steps); }

void print(std::string line) {
  const std::string folder = to_utf8(start_folder.text());
  for (std::size_t at = 0; folder.size() > 1 && (at = line.find(folder, at)) != std::string::npos; ++at)
    if (!std::isalnum(static_cast<unsigned char>(line[at + folder.size()]))) line.replace(at, folder.size(), ".");
  std::cout << line << std::endl;
}

tdriver::tdriver(std::function<void(int)> leave)
    : leave_(std::move(leave)),
      watch_(watch_dialogs(
          {.opened = [this](topen_dialog& dialog) { opened(dialog); },
           .popup = [] { print("popup"); },
           .box = [](std::string_view caption,
                     std::string_view text) { print("message " + quoted_text(caption) + " " + quoted_text(text)); }})) {
}

void tdriver::start(tmain_window& main) {
  main_ = &main;
  take_turn_soon();
}

void tdriver::window_closed() {
  print("closed");
  ended_ = true;
}

tpath tdriver::path_of(std::string_view word) const {
  const std::string name = unquoted(word);
  if (name.starts_with('/')) return tpath(name);
  return start_folder / (name.starts_with("./") ? name.substr(2) : name);
}

std::shared_ptr<topen_dialog> tdriver::newest_dialog() const {
  const auto open = watch_->open();
  if (open.empty()) throw tstep_error("no dialog is open");
  return open.back();
}

void tdriver::need_free_window() const {
  if (std::ranges::any_of(watch_->open(), &topen_dialog::modal)) throw tstep_error("a modal dialog is open");
}

void tdriver::opened(topen_dialog& dialog) {
  constexpr int text_of_box = 102;
  if (dialog.modal()) time_left_.reset();
  if (dialog.name() == "FILE") return print("dialog FILE " + quoted_text(dialog.file_name()));
  if (!dialog.name().empty()) return print("dialog " + dialog.name());
  print("question " + quoted_text(dialog.controls()->caption()) + " " +
        quoted_text(dialog.controls()->text(text_of_box)));
}

bool tdriver::busy() const {
  return work_waits() || std::ranges::any_of(watch_->open(), [](auto& open) { return open->modal() && open->ended(); });
}

// After two rounds of the event loop in which nothing else was to do: a dialog that has ended is gone by then.
void tdriver::take_turn_soon(int quiet_turns) {
  post([this, quiet_turns] {
    if (ended_) return;
    if (busy()) take_turn_soon();
    else if (quiet_turns == 0) take_turn_soon(1);
    else take_turn();
  });
}

void tdriver::take_turn() {
  // First, since a step that opens a modal dialog doesn't return before that has ended.
  take_turn_soon();
  try {
    if (time_left_) {
      if (const auto timer = advance_to_next_timer(*time_left_)) return timer();
      time_left_.reset();
    }
    const auto line = next_line();
    line ? do_step(*this, *line) : finish();
  } catch (const tstep_error& error) {
    if (improviser_) return print(std::string("not done: ") + error.what());
    std::cerr << "line " << line_number_ << ": " << error.what() << std::endl;
    leave_(2);
  }
}

std::optional<std::string> tdriver::next_line() {
  std::string line;
  if (!next_.empty()) {
    line = std::move(next_.front());
    next_.pop_front();
    return line;
  }
  if (const auto improvised = improviser_ ? improviser_() : std::nullopt) {
    print("> " + *improvised);
    return improvised;
  }
  improviser_ = {};
  while (std::getline(std::cin, line)) {
    ++line_number_;
    if (line.ends_with('\r')) line.pop_back();
    line.erase(0, line.find_first_not_of(' '));
    if (!line.empty() && line.front() != '#') return line;
  }
  return std::nullopt;
}

void tdriver::finish() {
  need_free_window();
  ended_ = true;
  if (drawing_question_open(main())) {  // its command may be waiting below
    announce(main(), tevent::save_settings);
    leave_(0);
  }
  interrupt_commands(main());
  main().application().quit();
}

}  // namespace kv
