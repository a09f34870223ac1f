#include "platform/gui/help_window.hpp"

#include "platform/dialogs/tests/operator_steps.hpp"
#include "platform/gui/window.hpp"
#include "tests/support/gui.hpp"

#include <QApplication>
#include <QPushButton>
#include <QScrollBar>
#include <QTextBrowser>
#include <QWindow>
#include <QtTest/QTest>

namespace kv {
namespace {

using namespace std::chrono_literals;

thelp_place long_page(std::string_view, std::string_view link) {
  std::string text = "# Page " + std::string(link) + "\n";
  for (int i = 0; i < 90; ++i) text += "## Heading\n\ntext\n\n";
  return {std::string(link), text, link == "a" ? 30 : 0};
}

TEST(help_window, opens_at_its_heading_and_goes_back_beside_a_modal_dialog) {
  tapplication& application = test_application();
  const auto help = make_help_window();
  help->set_book({.back_caption = "Back", .follow = long_page});
  help->show("a");
  auto& window = dynamic_cast<QWidget&>(*help);
  const auto& page = *window.findChild<QTextBrowser*>();
  const int at_heading = page.verticalScrollBar()->value();
  EXPECT_GT(at_heading, 0);
  help->show("b");
  EXPECT_EQ(page.verticalScrollBar()->value(), 0);

  application.answer_next_dialog([&](tdialog&) {
    wait_until([&] { return window.windowHandle()->transientParent() != nullptr; }, 5s);
    const auto* back = window.findChild<QPushButton*>();
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, back->geometry().center());
  });
  tdialog_program program;
  application.dialogs().run(nullptr, operated_dialog(), program);
  EXPECT_TRUE(page.toPlainText().startsWith("Page a"));
  EXPECT_EQ(page.verticalScrollBar()->value(), at_heading);
}

TEST(help_window, is_not_covered_by_a_window_that_is_kept_on_top) {
  test_application();
  twindow_program nothing;
  const auto window = make_window({}, nothing);
  window->show();
  const auto help = make_help_window();
  help->set_book({.follow = long_page});
  for (const bool on_top : {true, false}) {
    window->keep_on_top(on_top);
    help->show("a");
    EXPECT_EQ(dynamic_cast<QWidget&>(*help).windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint), on_top);
  }
}

}  // namespace
}  // namespace kv
