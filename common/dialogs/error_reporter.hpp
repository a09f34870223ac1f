#pragma once
// Shows the failures that travel as message numbers.
#include "common/translations/error_texts.hpp"

#include <string>
#include <string_view>

namespace kv {

class tui;

class terror_reporter {
 public:
  explicit terror_reporter(tui& ui) : ui_(ui) {}

  // What the next message says where its text has an "@". It serves that message only.
  void set_error_number(int number);
  void set_error_text(std::string_view text);
  // Both return when the operator has closed the message; 0 is no error and shows nothing. After a warning the work
  // goes on, or is done already.
  void show_error(int number);
  void show_warning(int number);

  terror_texts texts;

 private:
  void show(int number, std::string_view picture);

  tui& ui_;
  std::string parameter_;
};

}  // namespace kv
