#include "platform/gui/printing.hpp"

#include "platform/gui/qt/canvas.hpp"
#include "platform/gui/qt/text.hpp"

#include <QFile>
#include <QPageLayout>
#include <QPrinter>

#include <algorithm>
#include <optional>

namespace kv {
namespace {

constexpr int failed = -1, done = 1;
constexpr int fine_enough = 600, finest = 1200;  // dots an inch
constexpr double inch = 25.4;

class tqt_print_job : public tprint_job {
 public:
  explicit tqt_print_job(const tprint_target& target) : file_(target.file) {
    if (target.printer.empty()) {
      printer_.setOutputFormat(QPrinter::PdfFormat);
      printer_.setOutputFileName(QFile::decodeName(file_.native().c_str()));
    } else {
      printer_.setPrinterName(to_qt(target.printer));
    }
    // A sheet has no more than 65535 pixels either way.
    const int most = static_cast<int>(65535 * inch / std::max({target.width, target.height, inch}));
    printer_.setResolution(std::min(std::clamp(printer_.resolution(), fine_enough, finest), most));
    const bool lying = target.width > target.height;
    const QSizeF upright(std::min(target.width, target.height), std::max(target.width, target.height));
    printer_.setPageSize(QPageSize(upright, QPageSize::Millimeter, QString(), QPageSize::FuzzyMatch));
    printer_.setPageOrientation(lying ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer_.setPageMargins({}, QPageLayout::Millimeter);
    printer_.setFullPage(true);
    printer_.setColorMode(target.colour ? QPrinter::Color : QPrinter::GrayScale);
  }

  double pixels_per_mm() const override { return printer_.resolution() / inch; }

  int start(std::string_view document) override {
    printer_.setDocName(to_qt(document));
    if (!printer_.isValid()) return failed;
    canvas_.emplace(printer_);
    return canvas_->is_painting() ? done : failed;
  }

  // The toolkit doesn't say when a file could not be written whole.
  int finish() override {
    const bool ended = canvas_ && canvas_->end() && printer_.printerState() != QPrinter::Error;
    if (!ended) return failed;
    if (printer_.outputFormat() != QPrinter::PdfFormat) return done;
    QFile written(printer_.outputFileName());
    constexpr int tail = 16;
    return written.open(QIODevice::ReadOnly) && written.size() > tail && written.seek(written.size() - tail) &&
                   written.readAll().contains("%%EOF")
               ? done
               : failed;
  }

  tcanvas& canvas() override { return *canvas_; }

 private:
  tpath file_;
  QPrinter printer_{QPrinter::HighResolution};
  std::optional<tqt_canvas> canvas_;
};

}  // namespace

std::unique_ptr<tprint_job> make_print_job(const tprint_target& target) {
  return std::make_unique<tqt_print_job>(target);
}

}  // namespace kv
