#include "platform/gui/help_window.hpp"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>
#include <QTimer>
#include <QTreeWidget>
#include <QWindow>

#include <algorithm>

namespace kv {
namespace {

QString utf8(std::string_view text) { return QString::fromUtf8(text.data(), std::ssize(text)); }

// The toolkit sets Markdown without any room between its parts.
void give_room(QTextDocument& page, int line) {
  page.setDocumentMargin(line);
  page.setIndentWidth(1.5 * line);
  for (QTextBlock block = page.begin(); block.isValid(); block = block.next()) {
    QTextBlockFormat format = block.blockFormat();
    if (format.headingLevel() > 1) format.setTopMargin(line);
    if (format.headingLevel() > 0) format.setBottomMargin(line / 2.0);
    QTextCursor(block).setBlockFormat(format);
  }
  for (QTextFrame* frame : page.rootFrame()->childFrames()) {
    auto* table = qobject_cast<QTextTable*>(frame);
    if (!table) continue;
    QTextTableFormat format = table->format();
    format.setBorderCollapse(true);
    format.setBorderBrush(QApplication::palette().mid());
    format.setCellPadding(line / 4.0);
    format.setBottomMargin(line / 2.0);
    table->setFormat(format);
  }
}

int top_of_heading(const QTextDocument& page, int heading) {
  for (QTextBlock block = page.begin(); block.isValid(); block = block.next())
    if (block.blockFormat().headingLevel() > 0 && heading-- == 0)
      return static_cast<int>(page.documentLayout()->blockBoundingRect(block).top() - page.documentMargin());
  return 0;
}

void add_entries(QTreeWidgetItem& above, const std::vector<thelp_entry>& entries) {
  for (const thelp_entry& entry : entries) {
    auto* item = new QTreeWidgetItem(&above, {utf8(entry.title)});
    item->setToolTip(0, item->text(0));
    item->setData(0, Qt::UserRole, utf8(entry.address));
    add_entries(*item, entry.below);
  }
}

class tqt_help_window : public QWidget, public thelp_window {
 public:
  tqt_help_window() {
    lay_out();
    page_->setOpenLinks(false);
    connect(page_, &QTextBrowser::anchorClicked, this,
            [this](const QUrl& link) { go(book_.follow(address_, link.toString().toStdString())); });
    connect(tree_, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
      const std::string address = item ? item->data(0, Qt::UserRole).toString().toStdString() : "";
      if (!address.empty() && address != address_) go(book_.follow("", address));
    });
    connect(contents_, &QPushButton::clicked, this, [this] { go(book_.follow("", "")); });
    connect(back_, &QPushButton::clicked, this, [this] { go_back(); });
    back_->setShortcut(QKeySequence::Back);
    new QShortcut(QKeySequence::Cancel, this, [this] { close(); });
  }

  void set_book(thelp_book book) override {
    book_ = std::move(book);
    setWindowTitle(utf8(book_.caption));
    contents_->setText(utf8(book_.contents_caption));
    back_->setText(utf8(book_.back_caption));
    const QSignalBlocker quiet(tree_);
    tree_->clear();
    add_entries(*tree_->invisibleRootItem(), book_.contents);
  }

  void show(std::string_view address) override {
    setWindowState(windowState() & ~Qt::WindowMinimized);
    stand_level_with_others();
    QWidget::show();
    stand_beside_dialog();
    go(book_.follow("", address));
    raise();
    activateWindow();
    page_->setFocus();
  }

 protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::WindowBlocked) QTimer::singleShot(0, this, [this] { stand_beside_dialog(); });
    if (event->type() == QEvent::ActivationChange) stand_level_with_others();
    return QWidget::event(event);
  }

 private:
  struct tvisit {
    std::string address;
    int scrolled = 0;
  };

  void lay_out() {
    const int line = fontMetrics().height();
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(back_);
    buttons->addWidget(contents_);
    buttons->addStretch();
    auto* sides = new QSplitter;
    sides->addWidget(tree_);
    sides->addWidget(page_);
    sides->setStretchFactor(1, 1);
    sides->setSizes({17 * line, 41 * line});
    tree_->setHeaderHidden(true);
    auto* all = new QVBoxLayout(this);
    all->addLayout(buttons);
    all->addWidget(sides);
    resize(QSize(60 * line, 38 * line).boundedTo(screen()->availableSize() * 0.9));
  }

  // A modal dialog lets only those windows be used that belong to it.
  void stand_beside_dialog() {
    const QWidget* dialog = QApplication::activeModalWidget();
    if (dialog && windowHandle()) windowHandle()->setTransientParent(dialog->windowHandle());
  }

  // Else a window that is kept on top would cover it.
  void stand_level_with_others() {
    const bool on_top = std::ranges::any_of(QApplication::topLevelWidgets(), [this](const QWidget* other) {
      return other != this && other->isVisible() && other->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
    });
    if (on_top == windowFlags().testFlag(Qt::WindowStaysOnTopHint)) return;
    overrideWindowFlags(windowFlags().setFlag(Qt::WindowStaysOnTopHint, on_top));
    if (QWindow* shown = windowHandle()) shown->setFlag(Qt::WindowStaysOnTopHint, on_top);
  }

  void go(const thelp_place& place) {
    if (shown_) visits_.push_back({address_, page_->verticalScrollBar()->value()});
    show_page(place);
    turn_to_heading(place.heading);
  }

  // It stands at the top, so that it is seen which one answers, also near the end of the page.
  void turn_to_heading(int heading) {
    QTextDocument& page = *page_->document();
    const int top = top_of_heading(page, heading);
    const double missing = page_->viewport()->height() - (page.size().height() - top);
    if (top > 0 && missing > 0) {
      QTextFrameFormat format = page.rootFrame()->frameFormat();
      format.setBottomMargin(format.bottomMargin() + missing);
      page.rootFrame()->setFrameFormat(format);
      page.size();
    }
    page_->verticalScrollBar()->setValue(top);
  }

  void go_back() {
    if (visits_.empty()) return;
    const tvisit last = visits_.back();
    visits_.pop_back();
    show_page(book_.follow("", last.address));
    page_->verticalScrollBar()->setValue(last.scrolled);
  }

  void show_page(const thelp_place& place) {
    shown_ = true;
    address_ = place.address;
    page_->setMarkdown(utf8(place.markdown));
    give_room(*page_->document(), fontMetrics().height());
    page_->document()->size();  // lays all of it out, so that it can be scrolled
    back_->setEnabled(!visits_.empty());
    tree_->setCurrentItem(nullptr);
    for (QTreeWidgetItemIterator item(tree_); *item && !address_.empty(); ++item)
      if ((*item)->data(0, Qt::UserRole) == utf8(address_)) tree_->setCurrentItem(*item);
  }

  thelp_book book_;
  bool shown_ = false;
  std::string address_;
  std::vector<tvisit> visits_;
  QPushButton *back_ = new QPushButton, *contents_ = new QPushButton;
  QTreeWidget* tree_ = new QTreeWidget;
  QTextBrowser* page_ = new QTextBrowser;
};

}  // namespace

std::unique_ptr<thelp_window> make_help_window() { return std::make_unique<tqt_help_window>(); }

}  // namespace kv
