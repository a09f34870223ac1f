// For tests: preloaded into a program as it ships, it works its windows. The steps stand in the environment variable
// STEPS_ and the program's name, with ";" between them:
//
//   ID, ID=TEXT   clicks a control of the newest dialog; types into it, or chooses an entry
//   file PATH     answers the file dialog
//   until PATH    waits for a file
//   key KEYS, type TEXT, click X Y   a menu's shortcut, letters, the left button in the drawing area
//
// A step waits for its window. After the last one the program ends with 0. Programs that it would start are not.
#include "platform/base/program.hpp"
#include "platform/base/stand_ins.hpp"
#include "platform/gui/qt/painting/text.hpp"
#include "platform/gui/remote.hpp"

#include <QAction>
#include <QApplication>
#include <QMouseEvent>
#include <QTimer>
#include <QWidget>

namespace kv {
namespace {

QStringList steps;
std::unique_ptr<tdialog_watch> watch;

void use_control(topen_dialog& open, const QString& step) {
  const int id = step.section('=', 0, 0).toInt();
  tdialog* dialog = open.controls();
  if (!dialog || !dialog->has(id) || !dialog->enabled(id)) return;
  const std::string text = from_qt(step.section('=', 1));
  steps.removeFirst();
  if (text.empty()) dialog->click(id);
  else if (open.kind_of(id) == tcontrol::combo) dialog->choose(id, dialog->find_entry(id, text));
  else dialog->type(id, text);
}

void use_window(QWidget& window, const QString& word, const QString& rest) {
  if (word == "key") {
    for (QAction* action : window.findChildren<QAction*>())
      if (action->isEnabled() && action->shortcut() == QKeySequence(rest))
        return steps.removeFirst(), action->trigger();
    return;
  }
  steps.removeFirst();
  const QPointF at(rest.section(' ', 0, 0).toInt(), rest.section(' ', 1, 1).toInt());
  QMouseEvent press(QEvent::MouseButtonPress, at, at, Qt::LeftButton, Qt::LeftButton, {});
  QKeyEvent key(QEvent::KeyPress, 0, {}, rest);
  if (word == "click") QApplication::sendEvent(window.findChild<QWidget*>("area"), &press);
  else QApplication::sendEvent(window.focusWidget(), &key);
}

void take_turn() {
  if (steps.isEmpty()) std::_Exit(0);
  QTimer::singleShot(5, take_turn);  // first, since a step may open a dialog and wait in it
  const QString step = steps.first(), word = step.section(' ', 0, 0), rest = step.section(' ', 1);
  const auto dialogs = watch->open();
  topen_dialog* newest = dialogs.empty() ? nullptr : dialogs.back().get();
  if (word == "file") {
    if (newest && newest->name() == "FILE") steps.removeFirst(), newest->type_file(tpath(rest.toStdString()), 0);
  } else if (word == "until") {
    if (file_exists(tpath(rest.toStdString())) && !work_waits()) steps.removeFirst();
  } else if (step.front().isDigit()) {
    if (newest) use_control(*newest, step);
  } else if (!newest && !work_waits()) {
    for (QWidget* window : QApplication::topLevelWidgets())
      if (window->isVisible() && window->findChild<QWidget*>("content")) return use_window(*window, word, rest);
  }
}

void begin() {
  const QByteArray told = qgetenv(("STEPS_" + own_program().name()).c_str());
  if (told.isEmpty()) return;
  steps = QString::fromUtf8(told).split(';', Qt::SkipEmptyParts);
  stand_ins().start_program = [](const tpath&, const std::vector<std::string>&) {};
  watch = watch_dialogs({.opened = [](topen_dialog&) {}, .popup = [] {}, .box = [](auto, auto) {}});
  QTimer::singleShot(0, take_turn);
  QTimer::singleShot(60000, [] { qFatal("waits for: %s", qPrintable(steps.first())); });
  qAddPostRoutine([] { watch.reset(); });
}

Q_COREAPP_STARTUP_FUNCTION(begin)

}  // namespace
}  // namespace kv
