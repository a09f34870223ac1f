#pragma once
// What a dialog consists of, in one language: controls with their numbers, laid out by rows, columns and groups. The
// same description makes the window and the dialog that a program without a window works with.
#include <string>
#include <vector>

namespace kv {

enum class tcontrol {
  label,  // a text by itself
  edit,   // one line, or `lines`
  check,
  radio,
  button,
  combo,  // choice from a list
  editable_combo,
  list,
  updown,  // steps the edit `partner`
  scroll_bar,
  picture,
  drawn  // the program draws it
};

struct tcontrol_description {
  tcontrol kind = tcontrol::label;
  int id = 0;
  std::string caption;  // the text in the control, or before a field; "&" marks the key
  // What belongs to a field is shown, hidden, enabled and disabled with it, whether it has a number or not.
  int caption_id = 0;  // when the program changes the caption of a field: a label of its own
  int unit_id = 0;     // a field's unit stands behind it in a label of this number
  std::string unit;    // its first text
  int pick_id = 0;     // a "?" button behind the field
  int width = 0;       // in characters; 0 = usual for the kind
  int lines = 1;       // height of edits and lists
  int partner = 0;
  int minimum = 0, maximum = 100;    // updown, scroll bar
  int page = 10;                     // what a click beside the thumb of a scroll bar moves
  std::vector<std::string> entries;  // combo, list
  std::string picture;               // name; standard buttons carry the picture of their meaning
  std::string hint;                  // shown while the mouse rests
  bool checked = false;              // first state
  bool hidden = false, disabled = false, read_only = false;
  // Radio buttons with the same number exclude each other; where none of them is checked, the first one is.
  int choice = 0;
  bool sorted = false, multi_select = false;
  bool default_button = false;
};

struct tdialog_item {
  // A table holds rows, whose cells stand under each other; an empty label leaves a cell free.
  enum class tkind { control, row, column, group, table } kind = tkind::column;
  std::string caption;  // of a group
  int id = 0;           // of a group that the program shows, hides or retitles
  tcontrol_description control;
  std::vector<tdialog_item> items;
};

struct tdialog_description {
  std::string name;
  std::string caption;
  tdialog_item content;                       // a column
  std::vector<tcontrol_description> buttons;  // the row at the bottom: OK 1, Cancel 2, Help 998 ...
};

}  // namespace kv
