#pragma once
// The content of a dialog's window: shows the state of the dialog and acts on it as the operator does.
#include "platform/dialogs/dialog_view.hpp"
#include "platform/gui/qt/dialogs/dialog_layout.hpp"

#include <QWidget>

#include <functional>
#include <map>

class QButtonGroup;

namespace kv {

class tdialog_panel : public QWidget, private tdialog_view {
 public:
  tdialog_panel(const tdialog_description&, tdialog_program&, twindow* window);

  // Lets the program set the dialog up and shows the outcome.
  void open();
  tviewed_dialog& dialog() { return *dialog_; }
  const tdialog_description& description() const { return description_; }
  // Called once the dialog has a result.
  std::function<void()> on_end;

 protected:
  void keyPressEvent(QKeyEvent*) override;
  void changeEvent(QEvent*) override;
  bool eventFilter(QObject*, QEvent*) override;

 private:
  void caption_changed() override;
  void text_changed(int id) override;
  void usable_changed() override;
  void check_changed(int id) override;
  void entry_added(int id, int entry) override;
  void entry_removed(int id, int entry) override;
  void entries_cleared(int id) override;
  void selection_changed(int id) override;
  void entry_selection_changed(int id, int entry) override;
  void position_changed(int id) override;
  void focus_changed() override;
  void ended() override;
  void select_text(int id) override;
  int top_entry(int id, int set_last) const override;
  void set_top_entry(int id, int entry) override;
  void set_picture(int id, std::string_view name) override;
  void draw(int id) override;
  std::string clipboard() const override;
  twindow* dialog_window() override { return window_; }

  void listen(const tlaid_out&);
  void listen_to_buttons(const tlaid_out&);
  void listen_to_entries(const tlaid_out&);
  void report_selection(int id);
  void show_all();
  void show_choice(int id);
  void align_soon();
  int default_button() const;
  void press_default_button();
  QWidget* widget(int id) const;
  template <class TWidget>
  TWidget* widget_as(int id) const {
    return qobject_cast<TWidget*>(widget(id));
  }

  tdialog_program& program_;
  twindow* window_;
  tdialog_description description_;
  std::map<int, QWidget*> widgets_;
  tdialog_layout layout_;
  std::unique_ptr<tviewed_dialog> dialog_;
  std::map<int, QButtonGroup*> choices_;
  bool open_ = false;      // until then the program only sets up
  bool showing_ = false;   // where the keyboard goes meanwhile is not the operator's doing
  bool aligning_ = false;  // soon
};

}  // namespace kv
