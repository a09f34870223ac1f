#pragma once
// The toolkit's widgets for the controls of a dialog.
#include "platform/dialogs/description.hpp"

#include <QAbstractSpinBox>
#include <QWidget>

#include <functional>
#include <string_view>

class QLabel;
class QLineEdit;

namespace kv {

class tcanvas;

// An edit with the arrows of its updown.
class tstepped_edit : public QAbstractSpinBox {
 public:
  using QAbstractSpinBox::lineEdit;
  std::function<void(int steps)> stepped;

 protected:
  void stepBy(int steps) override { stepped(steps); }
  StepEnabled stepEnabled() const override { return isReadOnly() ? StepNone : StepUpEnabled | StepDownEnabled; }
};

// An area that the program draws.
class tdrawn_area : public QWidget {
 public:
  std::function<void()> clicked;
  std::function<void(tcanvas&)> draw;

 protected:
  void mouseReleaseEvent(QMouseEvent*) override { clicked(); }
  void paintEvent(QPaintEvent*) override;
};

// A text that means nothing but itself.
QLabel* make_label(std::string_view text);

// The widget of a control, without what stands beside it; updowns have none of their own.
QWidget* make_widget(const tcontrol_description&, bool has_updown);

// The one-line text that a widget edits; none for the others.
QLineEdit* edited_line(QWidget*);

// The text that stands in a field or on a control, and how to change it.
QString widget_text(const QWidget*);
void set_widget_text(QWidget*, const QString& text);

void set_widget_checked(QWidget*, bool checked);

}  // namespace kv
