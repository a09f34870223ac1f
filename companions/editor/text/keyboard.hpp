#pragma once
// What the keys do, in both modes: with the usual shortcuts, or with the control keys that move the caret, and Ctrl+K
// and Ctrl+Q before a second key.
#include "companions/editor/text/edited_text.hpp"

namespace kv {

// By their help contexts, where they have one.
enum teditor_command : int {
  ec_new = 605,
  ec_open_document = 610,
  ec_open = 615,
  ec_close = 620,
  ec_save = 625,
  ec_save_as = 630,
  ec_printer = 635,
  ec_print = 640,
  ec_properties = 645,
  ec_exit = 650,
  ec_first_recent = 651,
  ec_undo = 710,
  ec_cut = 720,
  ec_paste = 730,
  ec_copy = 740,
  ec_select_all = 750,
  ec_find = 760,
  ec_replace = 770,
  ec_last_search = 775,
  ec_go_to = 780,
  ec_write_block = 790,
  ec_tool_bar = 810,
  ec_status_bar = 820,
  ec_full_name = 830,
  ec_insert_date = 910,
  ec_insert_file = 920,
  ec_insert_names = 930,
  ec_font = 1010,
  ec_background = 1020,
  ec_keyboard_mode = 1030,
  ec_help = 1110,
  ec_key_help = 300,
  ec_using_help = 1115,
  ec_about = 1120
};

class tkeyboard {
 public:
  // The window of the text.
  class thost {
   public:
    virtual ~thost() = default;
    virtual void run(teditor_command) = 0;
    virtual int top_line() const = 0;
    virtual void set_top_line(int) = 0;
    virtual int visible_lines() const = 0;
  };

  tkeyboard(tedited_text& text, thost& host) : text_(text), host_(host) {}

  bool control_keys = false;
  bool insert_mode = true;

  void key(const tkey_stroke&);
  void character(char);
  void select_word(std::size_t at);

 private:
  std::size_t target_of(const tkey_stroke&);
  std::size_t lines_further(int lines);
  bool usual_command(int letter);
  bool control_command(int letter);
  void quick_command(int letter);
  void block_command(int letter);
  void type(char);
  void scroll(int lines);
  void mark_block(std::size_t& mark);
  void shift_block(bool inward);

  tedited_text& text_;
  thost& host_;
  int pending_prefix_ = 0;
  std::size_t block_begin_ = 0, block_end_ = 0;  // as the operator counts
  // Up and down keep the column through shorter lines, as long as the caret stays where they left it.
  int kept_column_ = 0;
  std::size_t kept_at_ = 0;
};

}  // namespace kv
