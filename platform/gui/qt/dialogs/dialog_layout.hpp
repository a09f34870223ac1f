#pragma once
// Lays the controls of a dialog out: fields under each other with captions of one width, units and "?" buttons behind
// them, whatever the language and the font.
#include "platform/dialogs/description.hpp"

#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

#include <vector>

class QBoxLayout;
class QGridLayout;

namespace kv {

// A control or group with what stands beside it; each may be missing.
struct tlaid_out {
  const tcontrol_description* control;  // none for a group
  int id;
  QWidget* widget;
  QLabel* caption;
  QLabel* unit;
  QPushButton* pick;
  int section;  // fields under each other share the width of their units; 0 = beside others
};

// The updown that steps an edit; 0 = none.
int updown_of(const tdialog_item& content, int edit);

class tdialog_layout {
 public:
  // Fills the widget, in the order of the keyboard.
  tdialog_layout(QWidget& into, const tdialog_description&);

  const std::vector<tlaid_out>& parts() const { return parts_; }
  // Gives all captions, fields and units their common widths; again after texts or the font have changed.
  void align();

 private:
  void add(const tdialog_item&, QBoxLayout&, bool leads);
  void add_column(const std::vector<tdialog_item>&, QBoxLayout&);
  void add_row(const std::vector<tdialog_item>&, QBoxLayout&);
  void add_table(const std::vector<tdialog_item>&, QBoxLayout&);
  void add_control(const tcontrol_description&, QBoxLayout&, bool leads);
  void add_buttons(const std::vector<tcontrol_description>&, QBoxLayout&);
  tlaid_out& make_part(const tcontrol_description&);
  void forget_sizes();
  void align_captions();
  void align_section(int section);
  void size_widget(const tlaid_out&);

  QWidget* content_;
  const tdialog_description& description_;
  std::vector<tlaid_out> parts_;
  struct tleading {
    QLabel* caption;
    int groups;  // that it stands in, each of which begins a little further right
    int side;    // 0 = at the left; others of the sides that stand beside each other
  };
  std::vector<tleading> leading_;  // captions at the left edge; the fields behind them stand under each other
  std::vector<QWidget*> bottom_;
  int section_ = 1, sections_ = 1;
  int groups_ = 0;
  int side_ = 0, sides_ = 0;
};

}  // namespace kv
