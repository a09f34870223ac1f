#pragma once
// Shows lines of text with a caret and a selection in the content of a window, and tells what the operator does there.
// The text and all that changes it are the program's.
#include "platform/gui/canvas.hpp"

#include <compare>
#include <memory>
#include <optional>
#include <string_view>

namespace kv {

class twindow;

// Both from 0; every byte is a column.
struct tcaret_place {
  int line = 0, column = 0;
  friend auto operator<=>(const tcaret_place&, const tcaret_place&) = default;
};

enum class ttext_key { left, right, up, down, home, end, page_up, page_down, insert, remove, f2 };
struct tkey_stroke {
  ttext_key key;
  bool ctrl = false, shift = false;
};

class ttext_view_program {
 public:
  virtual ~ttext_view_program() = default;
  virtual int line_count() const = 0;  // at least 1
  virtual std::string_view line(int number) const = 0;

  virtual void key(const tkey_stroke&) = 0;
  // Ctrl with a letter gives 1 to 26, as Backspace gives 8, Tab 9 and Enter 13.
  virtual void character(char) = 0;
  virtual void point(tcaret_place, bool extends_selection) = 0;
  virtual void point_twice(tcaret_place) = 0;
  virtual void clipboard_changed() = 0;
};

struct ttext_appearance {
  tfont font;  // its height in the pixels of a plain display
  tcolour text = 0, background = 0xFFFFFF;
};

class ttext_view {
 public:
  virtual ~ttext_view() = default;
  virtual void set_look(const ttext_appearance&) = 0;
  virtual void show(bool) = 0;
  virtual void focus() = 0;
  // After every change of the text or of these. The selection lies between anchor and caret.
  virtual void update(tcaret_place anchor, tcaret_place caret, bool overwrites) = 0;
  virtual void scroll_to_caret() = 0;
  // Moves another window away from the caret's line.
  virtual void uncover_caret(twindow&) = 0;
  virtual int top_line() const = 0;
  virtual void set_top_line(int) = 0;
  virtual int visible_lines() const = 0;  // whole ones, at least 1
};
std::unique_ptr<ttext_view> make_text_view(twindow&, ttext_view_program&);

// None when the operator cancels. A font comes with the colour of the text, which has a button in its dialog.
std::optional<ttext_appearance> ask_for_font(twindow& parent, std::string_view caption, std::string_view colour_caption,
                                             ttext_appearance);
std::optional<tcolour> ask_for_colour(twindow& parent, std::string_view caption, tcolour);

}  // namespace kv
