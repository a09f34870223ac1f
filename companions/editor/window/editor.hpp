#pragma once
// The editor's window: editor.cpp has its course and the commands on the text, editor_files.cpp those on files, and
// editor_bars.cpp what stands round the text.
#include "common/printing/printer_dialog.hpp"
#include "companions/editor/text/keyboard.hpp"
#include "companions/editor/window/editor_dialogs.hpp"
#include "companions/editor/window/editor_settings.hpp"
#include "companions/editor/window/search_box.hpp"
#include "platform/files/known_content.hpp"
#include "platform/gui/bars.hpp"

namespace kv {

inline constexpr std::string_view editor_window_class = "TEditorKelvorane";

class teditor : public twindow_program, public ttext_view_program, private tkeyboard::thost {
 public:
  teditor(tui&, std::vector<std::string> arguments);
  ~teditor() override;
  // Shows the window, and opens what the arguments name.
  void start();

  void run(teditor_command) override;  // unless it is grey
  twindow& window() { return *window_; }
  const tedited_text& text() const { return text_; }
  tsearch_box* last_search() const { return last_search_; }

  bool can_close() override { return ask_to_save(); }
  void closed() override;
  std::string unsaved() override;
  void take_text(std::string_view) override;

  int line_count() const override { return text_.line_count(); }
  std::string_view line(int number) const override { return text_.line(number); }
  void key(const tkey_stroke&) override;
  void character(char) override;
  void point(tcaret_place, bool extends_selection) override;
  void point_twice(tcaret_place) override;
  void clipboard_changed() override;

 private:
  int top_line() const override { return view_->top_line(); }
  void set_top_line(int line) override { view_->set_top_line(line); }
  int visible_lines() const override { return view_->visible_lines(); }

  bool run_file_command(teditor_command);
  bool run_text_command(teditor_command);
  void run_window_command(teditor_command);
  void search(bool replaces);
  void do_search(tsearch_box::twish, const tsearch&, const std::string& replacement);
  void go_to_line();

  bool ask_to_save();  // false: the command must not go on
  void begin_text(std::string bytes, std::string name, tpath file);
  void close_text();
  void load(const std::string& name);
  tpath output_file_name(const tdocument_reference&);
  void open_document();
  std::optional<tpath> ask_for_text_file(std::string caption, bool for_writing, const tpath& proposed = {});
  std::string bytes_for(const tpath& file, std::string_view text) const;
  bool write(const tpath& file, std::string_view bytes);
  bool write_text(const tpath& file);
  bool save();
  bool save_as();
  void insert_file();
  void print();
  std::string file_or_no_name(const tpath&) const;

  bool is_possible(teditor_command) const;
  void build_menus();
  void build_bars();
  void refresh();
  std::string caption() const;

  teditor_dialogs dialogs_;
  const std::vector<std::string> arguments_;
  teditor_settings settings_ = load_editor_settings();
  tedited_text text_;
  tkeyboard keyboard_{text_, *this};
  bool shown_ = true;  // Close leaves the window without a text
  bool can_paste_ = false;
  std::string current_name_;
  tpath save_name_;
  tknown_content saved_;  // of that file
  bool first_open_ = true;
  int opened_kind_ = 0;  // of files
  tdocument_reference last_output_;
  tchosen_printer printer_;

  std::unique_ptr<twindow> window_;
  std::unique_ptr<tmenu_bar> menus_;
  std::unique_ptr<tbutton_bar> buttons_;
  std::unique_ptr<tstatus_bar> status_;
  std::unique_ptr<ttext_view> view_;
  std::unique_ptr<tsearch_box> search_boxes_[2];
  tsearch_box* last_search_ = nullptr;
};

}  // namespace kv
