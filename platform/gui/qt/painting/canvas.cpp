#include "platform/gui/qt/painting/canvas.hpp"

#include "platform/gui/qt/painting/text.hpp"

#include <QFontMetricsF>

#include <algorithm>
#include <cmath>
#include <vector>

namespace kv {
namespace {

QColor to_qt(tcolour colour) {
  return QColor(static_cast<int>(colour & 255), static_cast<int>(colour >> 8 & 255),
                static_cast<int>(colour >> 16 & 255));
}

QRect to_qt(const tscreen_box& box) { return {box.left, box.top, box.right - box.left, box.bottom - box.top}; }

// Dashes and gaps in dots.
QList<qreal> dashes_of(tline_pattern pattern) {
  switch (pattern) {
    case tline_pattern::dash:
      return {4, 2};
    case tline_pattern::dot:
      return {1, 2};
    case tline_pattern::dash_dot:
      return {4, 2, 1, 2};
    default:
      return {};
  }
}

QPen to_qt(const tpen& pen) {
  if (pen.pattern == tline_pattern::none) return Qt::NoPen;
  QList<qreal> dashes = dashes_of(pen.pattern);
  // A solid line has its last pixel; dashes keep their length.
  QPen drawn(to_qt(pen.colour), pen.width, Qt::SolidLine, dashes.empty() ? Qt::RoundCap : Qt::FlatCap, Qt::RoundJoin);
  if (dashes.empty()) return drawn;
  for (qreal& part : dashes) part *= pen.dot > 0 ? static_cast<qreal>(pen.dot) / std::max(pen.width, 1) : 1;
  drawn.setDashPattern(dashes);
  return drawn;
}

struct tpainted_bitmap {
  explicit tpainted_bitmap(tbitmap& painted)
      : bitmap(painted),
        image(reinterpret_cast<uchar*>(bitmap.pixels.data()), bitmap.width, bitmap.height, QImage::Format_RGB32) {}
  tbitmap& bitmap;
  QImage image;
};

// The image comes first, since the painter has to end before it.
class tbitmap_canvas : private tpainted_bitmap, public tqt_canvas {
 public:
  explicit tbitmap_canvas(tbitmap& painted) : tpainted_bitmap(painted), tqt_canvas(image) {}
  ~tbitmap_canvas() override {
    end();
    for (std::uint32_t& pixel : tpainted_bitmap::bitmap.pixels) pixel &= 0xFFFFFF;
  }
};

}  // namespace

QImage image_on(const tbitmap& bitmap) {
  return QImage(reinterpret_cast<const uchar*>(bitmap.pixels.data()), bitmap.width, bitmap.height,
                QImage::Format_RGB32);
}

tqt_canvas::tqt_canvas(QPaintDevice& device) : painter_(&device) {
  const double ratio = device.devicePixelRatioF();
  size_ = {static_cast<int>(std::lround(device.width() * ratio)),
           static_cast<int>(std::lround(device.height() * ratio))};
  if (!painter_.isActive()) return;
  painter_.scale(1 / ratio, 1 / ratio);
  set_pen({});
  set_font({});
}

void tqt_canvas::set_pen(const tpen& pen) {
  painter_.setPen(to_qt(pen));
  painter_.setCompositionMode(pen.invert ? QPainter::RasterOp_NotDestination : QPainter::CompositionMode_SourceOver);
}

void tqt_canvas::lines(std::span<const tscreen_point> corners) {
  std::vector<QPoint> points;
  for (const auto& [x, y] : corners) points.emplace_back(x, y);
  painter_.drawPolyline(points.data(), static_cast<int>(points.size()));
}

void tqt_canvas::rectangle(const tscreen_box& box) {
  painter_.setBrush(Qt::NoBrush);
  painter_.drawRect(to_qt(box).adjusted(0, 0, -1, -1));
}

void tqt_canvas::pixel(tscreen_point at, tcolour colour) { painter_.fillRect(QRect(at.x, at.y, 1, 1), to_qt(colour)); }
void tqt_canvas::fill(const tscreen_box& box, tcolour colour) { painter_.fillRect(to_qt(box), to_qt(colour)); }

// The toolkit takes the fourth byte of a pixel, 0, as it stands, and desktops that know transparent windows would show
// what lies behind. So the picture is added to black, which is opaque.
void tqt_canvas::bitmap(tscreen_point at, const tbitmap& bitmap) {
  fill({at.x, at.y, at.x + bitmap.width, at.y + bitmap.height}, 0);
  const auto mode = painter_.compositionMode();
  painter_.setCompositionMode(QPainter::CompositionMode_Plus);
  painter_.drawImage(at.x, at.y, image_on(bitmap));
  painter_.setCompositionMode(mode);
}

void tqt_canvas::clip(const tscreen_box& box) { painter_.setClipRect(to_qt(box), Qt::IntersectClip); }

QFont styled_font(const tfont& font) {
  QFont chosen(kv::to_qt(font.face));
  chosen.setStyleHint(QFont::SansSerif);
  chosen.setWeight(static_cast<QFont::Weight>(font.weight));
  chosen.setPixelSize(std::max(1, std::abs(font.height)));
  chosen.setItalic(font.italic);
  chosen.setUnderline(font.underlined);
  chosen.setStrikeOut(font.struck_out);
  return chosen;
}

void tqt_canvas::set_font(const tfont& font) {
  QFont chosen = styled_font(font);
  if (font.height > 0) {
    const double line = QFontMetricsF(chosen, painter_.device()).height();
    chosen.setPixelSize(std::max(1, static_cast<int>(std::lround(font.height * font.height / line))));
  }
  if (font.width > 0) {
    const double width = QFontMetricsF(chosen, painter_.device()).averageCharWidth();
    chosen.setStretch(std::clamp(static_cast<int>(std::lround(100 * font.width / width)), 1, 4000));
  }
  painter_.setFont(chosen);
}

void tqt_canvas::text(tscreen_point left, std::string_view text, tcolour colour, ttext_anchor place) {
  const QPen pen = painter_.pen();
  painter_.setPen(to_qt(colour));
  const int down = place == ttext_anchor::top ? painter_.fontMetrics().ascent() : 0;
  painter_.drawText(left.x, left.y + down, kv::to_qt(text));
  painter_.setPen(pen);
}

tpixels tqt_canvas::text_size(std::string_view text) const {
  const QFontMetrics metrics = painter_.fontMetrics();
  return {metrics.horizontalAdvance(kv::to_qt(text)), metrics.height()};
}

std::unique_ptr<tcanvas> make_canvas(tbitmap& bitmap) { return std::make_unique<tbitmap_canvas>(bitmap); }

bool save_png(const tbitmap& bitmap, const tpath& path) {
  return image_on(bitmap).save(QString::fromLocal8Bit(path.native().c_str()), "PNG");
}

}  // namespace kv
