#include "platform/gui/printing.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QPageLayout>
#include <QPrinter>
#include <QPrinterInfo>

#include <algorithm>
#include <array>
#include <cmath>

namespace kv {
namespace {

constexpr double tenths = 10;  // of a millimetre

int to_tenths(double millimetres) { return static_cast<int>(std::lround(millimetres * tenths)); }

tpaper paper_of(const QPageSize& size) {
  const QSizeF millimetres = size.size(QPageSize::Millimeter);
  return {from_qt(size.name()), to_tenths(millimetres.width()), to_tenths(millimetres.height())};
}

// Has colours and the usual papers.
tprinter any_printer() {
  tprinter printer;
  for (auto size : std::array{QPageSize::A4, QPageSize::A3, QPageSize::A2, QPageSize::A1, QPageSize::A0, QPageSize::A5,
                              QPageSize::Letter, QPageSize::Legal, QPageSize::Tabloid})
    printer.papers.push_back(paper_of(QPageSize(size)));
  printer.setup.paper = printer.papers.front();
  return printer;
}

class tsystem_printers : public tprinters {
 public:
  std::vector<std::string> names() override {
    std::vector<std::string> all;
    for (const QString& name : QPrinterInfo::availablePrinterNames()) all.push_back(from_qt(name));
    all.emplace_back(pdf_printer);
    return all;
  }

  std::string usual() override {
    const QString name = QPrinterInfo::defaultPrinterName();
    return name.isEmpty() ? std::string(pdf_printer) : from_qt(name);
  }

  std::optional<tprinter> find(std::string_view name) override {
    if (name == pdf_printer) {
      tprinter printer = any_printer();
      printer.to_file = true;
      return printer;
    }
    const QPrinterInfo info = QPrinterInfo::printerInfo(to_qt(name));
    if (info.isNull()) return {};
    // Before its first use, nothing is known of a printer that was only found in the network.
    if (!info.defaultPageSize().isValid()) return any_printer();
    tprinter printer;
    printer.has_colours = info.supportedColorModes().contains(QPrinter::Color);
    for (const QPageSize& size : info.supportedPageSizes()) printer.papers.push_back(paper_of(size));
    printer.setup = {.paper = paper_of(info.defaultPageSize()), .colour = info.defaultColorMode() == QPrinter::Color};
    return printer;
  }

  tpaper_edges white_edges(std::string_view name, const tprinter_setup& setup) override {
    if (name == pdf_printer) return {};
    QPrinter printer(QPrinterInfo::printerInfo(to_qt(name)), QPrinter::HighResolution);
    printer.setPageSize(QPageSize(QSizeF(setup.paper.width / tenths, setup.paper.height / tenths),
                                  QPageSize::Millimeter, QString(), QPageSize::FuzzyMatch));
    QPageLayout sheet = printer.pageLayout();
    sheet.setUnits(QPageLayout::Millimeter);
    const QMarginsF edges = sheet.minimumMargins();
    const tpaper_edges upright{to_tenths(edges.left()), to_tenths(edges.top()), to_tenths(edges.right()),
                               to_tenths(edges.bottom())};
    if (!setup.landscape) return upright;
    // Printers turn the sheet either way.
    const int sides = std::max(upright.top, upright.bottom), ends = std::max(upright.left, upright.right);
    return {sides, ends, sides, ends};
  }
};

}  // namespace

tprinters& system_printers() {
  static tsystem_printers printers;
  return printers;
}

}  // namespace kv
