#include "platform/gui/printing.hpp"

#include "platform/files/file_results.hpp"
#include "platform/files/files.hpp"
#include "platform/gui/qt/painting/canvas.hpp"
#include "platform/gui/qt/painting/text.hpp"

#include <QBuffer>
#include <QPageLayout>
#include <QPdfWriter>
#include <QPrinter>

#include <algorithm>
#include <optional>

namespace kv {
namespace {

constexpr int failed = -1, disk_full = -4, done = 1;
constexpr int fine_enough = 600, finest = 1200;  // dots an inch
constexpr double inch = 25.4;

QPageLayout sheet_of(const tprint_target& target) {
  const QSizeF upright(std::min(target.width, target.height), std::max(target.width, target.height));
  return {QPageSize(upright, QPageSize::Millimeter, QString(), QPageSize::FuzzyMatch),
          target.width > target.height ? QPageLayout::Landscape : QPageLayout::Portrait,
          {},
          QPageLayout::Millimeter};
}

// A sheet has no more than 65535 pixels either way.
int resolution_for(const tprint_target& target, int wanted) {
  const int most = static_cast<int>(65535 * inch / std::max({target.width, target.height, inch}));
  return std::min(std::clamp(wanted, fine_enough, finest), most);
}

class tpaper_job : public tprint_job {
 public:
  explicit tpaper_job(const tprint_target& target) {
    printer_.setPrinterName(to_qt(target.printer));
    printer_.setResolution(resolution_for(target, printer_.resolution()));
    const QPageLayout sheet = sheet_of(target);
    printer_.setPageSize(sheet.pageSize());
    printer_.setPageOrientation(sheet.orientation());
    printer_.setPageMargins({}, QPageLayout::Millimeter);
    printer_.setFullPage(true);
    printer_.setColorMode(target.colour ? QPrinter::Color : QPrinter::GrayScale);
  }

  double pixels_per_mm() const override { return printer_.resolution() / inch; }

  int start(std::string_view document) override {
    printer_.setDocName(to_qt(document));
    if (!printer_.isValid() || printer_.outputFormat() != QPrinter::NativeFormat) return failed;
    canvas_.emplace(printer_);
    return canvas_->is_painting() ? done : failed;
  }

  int new_sheet() override { return printer_.newPage() ? done : failed; }

  int finish() override {
    return canvas_ && canvas_->end() && printer_.printerState() != QPrinter::Error ? done : failed;
  }

  tcanvas& canvas() override { return *canvas_; }

 private:
  QPrinter printer_{QPrinter::HighResolution};
  std::optional<tqt_canvas> canvas_;
};

class tpdf_job : public tprint_job {
 public:
  explicit tpdf_job(const tprint_target& target) : file_(target.file) {
    bytes_.open(QIODevice::WriteOnly);
    writer_.setResolution(resolution_for(target, finest));
    writer_.setPageLayout(sheet_of(target));
  }

  double pixels_per_mm() const override { return writer_.resolution() / inch; }

  int start(std::string_view document) override {
    writer_.setTitle(to_qt(document));
    canvas_.emplace(writer_);
    return canvas_->is_painting() ? done : failed;
  }

  int new_sheet() override { return writer_.newPage() ? done : failed; }

  int finish() override {
    if (!canvas_ || !canvas_->end()) return failed;
    const QByteArray& pdf = bytes_.data();
    const int result = replace_whole_file(file_, {pdf.data(), static_cast<std::size_t>(pdf.size())});
    return result == 0 ? done : result == file_result(ENOSPC) ? disk_full : failed;
  }

  tcanvas& canvas() override { return *canvas_; }

 private:
  tpath file_;
  QBuffer bytes_;
  QPdfWriter writer_{&bytes_};
  std::optional<tqt_canvas> canvas_;
};

}  // namespace

std::unique_ptr<tprint_job> make_print_job(const tprint_target& target) {
  if (target.printer.empty()) return std::make_unique<tpdf_job>(target);
  return std::make_unique<tpaper_job>(target);
}

}  // namespace kv
