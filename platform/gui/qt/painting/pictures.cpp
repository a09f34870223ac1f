#include "platform/gui/qt/painting/pictures.hpp"

#include "platform/base/program.hpp"
#include "platform/files/user_folders.hpp"
#include "platform/gui/pictures.hpp"

#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>
#include <QSvgRenderer>
#include <QWidget>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <vector>

namespace kv {
namespace {

constexpr QRgb green = 0xff2e8b57, red = 0xffc8372d, blue = 0xff1f6fb8, amber = 0xffe0a100, grey = 0xff6b7480;

enum class tground { none, disc, triangle };

struct tstroke {
  std::vector<QPointF> points;  // in a square of 24
  bool round = false;           // an arc of 290 degrees round the first point, through the second
};

struct tdrawing {
  std::string_view name;
  tground ground;
  QRgb colour;
  std::vector<tstroke> strokes;
  char sign = 0;  // a letter in place of strokes
};

const std::vector<tdrawing>& drawings() {
  static const tstroke tick{{{5, 12.5}, {10, 17.5}, {19, 7}}};
  static const tstroke fall{{{6.5, 6.5}, {17.5, 17.5}}}, rise{{{17.5, 6.5}, {6.5, 17.5}}};
  static const tstroke folder{{{3, 19}, {3, 5}, {9, 5}, {11, 8}, {21, 8}, {21, 19}, {3, 19}}};
  static const std::vector<tdrawing> all = {
      {"ok", tground::none, green, {tick}},
      {"yes", tground::none, green, {tick}},
      {"cancel", tground::none, red, {fall, rise}},
      {"no", tground::none, red, {fall, rise}},
      {"abort", tground::disc, red, {{{{7.5, 12}, {16.5, 12}}}}},
      {"retry", tground::none, blue, {{{{12, 12}, {18, 7}}, true}, {{{18.6, 2.8}, {18.6, 7.6}, {13.8, 7.6}}}}},
      {"ignore", tground::none, grey, {{{{5, 6}, {11, 12}, {5, 18}}}, {{{13, 6}, {19, 12}, {13, 18}}}}},
      {"help", tground::disc, blue, {}, '?'},
      {"stop", tground::disc, red, {{{{8, 8}, {16, 16}}}, {{{16, 8}, {8, 16}}}}},
      {"question", tground::disc, blue, {}, '?'},
      {"exclamation", tground::triangle, amber, {{{{12, 9.5}, {12, 14.5}}}, {{{12, 18}, {12, 18.01}}}}},
      {"information", tground::disc, blue, {{{{12, 11.5}, {12, 17}}}, {{{12, 7.5}, {12, 7.51}}}}},
      {"folder", tground::none, amber, {folder}},
      {"new_folder", tground::none, amber, {folder, {{{12, 10.5}, {12, 16.5}}}, {{{9, 13.5}, {15, 13.5}}}}},
      {"file", tground::none, grey, {{{{14, 3}, {5, 3}, {5, 21}, {19, 21}, {19, 8}, {14, 3}, {14, 8}, {19, 8}}}}},
      {"computer", tground::none, grey, {{{{3, 4}, {21, 4}, {21, 16}, {3, 16}, {3, 4}}}, {{{8, 20.5}, {16, 20.5}}}}},
      {"back", tground::none, blue, {{{{20, 12}, {4, 12}}}, {{{11, 5}, {4, 12}, {11, 19}}}}},
      {"forward", tground::none, blue, {{{{4, 12}, {20, 12}}}, {{{13, 5}, {20, 12}, {13, 19}}}}},
      {"up", tground::none, blue, {{{{12, 20}, {12, 4}}}, {{{5, 11}, {12, 4}, {19, 11}}}}},
      {"names",
       tground::none,
       grey,
       {{{{4, 6}, {9, 6}}},
        {{{15, 6}, {20, 6}}},
        {{{4, 12}, {9, 12}}},
        {{{15, 12}, {20, 12}}},
        {{{4, 18}, {9, 18}}},
        {{{15, 18}, {20, 18}}}}},
      {"details", tground::none, grey, {{{{4, 6}, {20, 6}}}, {{{4, 12}, {20, 12}}}, {{{4, 18}, {20, 18}}}}},
  };
  return all;
}

void draw_ground(QPainter& painter, const tdrawing& drawing) {
  painter.setBrush(QColor(drawing.colour));
  if (drawing.ground == tground::disc) {
    painter.setPen(Qt::NoPen);
    painter.drawEllipse(QRectF(1.5, 1.5, 21, 21));
  } else if (drawing.ground == tground::triangle) {
    painter.setPen(QPen(QColor(drawing.colour), 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolygon(QPolygonF({{12, 4}, {21, 20}, {3, 20}}));
  }
}

void draw_strokes(QPainter& painter, const tdrawing& drawing) {
  QColor colour = drawing.ground == tground::none ? QColor(drawing.colour) : QColor(Qt::white);
  painter.setPen(QPen(colour, 2.4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::NoBrush);
  for (const tstroke& stroke : drawing.strokes) {
    if (stroke.round) {
      QLineF ray(stroke.points[0], stroke.points[1]);
      QRectF circle(0, 0, 2 * ray.length(), 2 * ray.length());
      circle.moveCenter(stroke.points[0]);
      painter.drawArc(circle, qRound(ray.angle() * 16), 290 * 16);
    } else {
      painter.drawPolyline(QPolygonF(QList<QPointF>(stroke.points.begin(), stroke.points.end())));
    }
  }
  if (drawing.sign == 0) return;
  QFont font = painter.font();
  font.setPixelSize(17);
  font.setBold(true);
  painter.setFont(font);
  painter.drawText(QRectF(0, 0, 24, 24), Qt::AlignCenter, QChar(drawing.sign));
}

// Draws a picture into a square of 24.
using tpicture_painter = std::function<void(QPainter&)>;

class tdrawn_icon : public QIconEngine {
 public:
  explicit tdrawn_icon(tpicture_painter draw) : draw_(std::move(draw)) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
    int size = std::min(rect.width(), rect.height());
    QRect square(rect.x() + (rect.width() - size) / 2, rect.y() + (rect.height() - size) / 2, size, size);
    painter->drawPixmap(square, pixmap(square.size() * painter->device()->devicePixelRatioF(), mode, state));
  }
  QPixmap pixmap(const QSize& area, QIcon::Mode mode, QIcon::State) override {
    QImage image(area, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    int size = std::min(area.width(), area.height());
    painter.translate((area.width() - size) / 2.0, (area.height() - size) / 2.0);
    painter.scale(size / 24.0, size / 24.0);
    draw_(painter);
    painter.end();
    if (mode == QIcon::Disabled) fade(image);
    return QPixmap::fromImage(image);
  }
  QIconEngine* clone() const override { return new tdrawn_icon(draw_); }

 private:
  static void fade(QImage& image) {
    constexpr int percent = 40;
    for (int y = 0; y < image.height(); ++y) {
      for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(image.scanLine(y)), image.width())) {
        int shade = qGray(pixel) * percent / 100;
        pixel = qRgba(shade, shade, shade, qAlpha(pixel) * percent / 100);
      }
    }
  }

  tpicture_painter draw_;
};

// By their names; the user's own ones take the place of the others.
std::map<std::string, QString> list_picture_files() {
  std::map<std::string, QString> files;
  for (const tpath& place : {program_folder(), user_data_folder()}) {
    const tpath folder = find_path(place / "pictures");
    for (const std::string& name : list_names(folder, "*"))
      files[name] = QFile::decodeName((folder / name).native().c_str());
  }
  return files;
}

// Empty when there is no such file. Every menu item asks, so the disk is looked at only once.
QString picture_file(std::string_view name, const char* extension) {
  static const std::map<std::string, QString> files = list_picture_files();
  const auto found = files.find(std::string(name).append(extension));
  return found == files.end() ? QString() : found->second;
}

// The file is read when the picture is first seen.
tpicture_painter vector_painter(const QString& file) {
  return [file, renderer = std::make_shared<QSvgRenderer>()](QPainter& painter) {
    if (!renderer->isValid()) renderer->load(file);
    renderer->render(&painter, QRectF(0, 0, 24, 24));
  };
}

}  // namespace

QIcon find_picture(std::string_view name) {
  if (name.empty()) return {};
  if (QString file = picture_file(name, ".svg"); !file.isEmpty()) return QIcon(new tdrawn_icon(vector_painter(file)));
  for (const char* extension : {".png", ".bmp"})
    if (QString file = picture_file(name, extension); !file.isEmpty()) return QIcon(file);
  auto drawing = std::ranges::find(drawings(), name, &tdrawing::name);
  if (drawing == drawings().end()) return {};
  return QIcon(new tdrawn_icon([drawing](QPainter& painter) {
    draw_ground(painter, *drawing);
    draw_strokes(painter, *drawing);
  }));
}

std::optional<tbitmap> vector_picture(std::string_view name, double scale) {
  QString file = picture_file(name, ".svg");
  if (file.isEmpty()) return std::nullopt;
  QSvgRenderer renderer(file);
  if (!renderer.isValid()) return std::nullopt;
  QImage image(renderer.defaultSize() * scale, QImage::Format_RGB32);
  if (image.isNull()) return std::nullopt;
  image.fill(Qt::white);
  QPainter painter(&image);
  renderer.render(&painter);
  painter.end();
  tbitmap bitmap{image.width(), image.height()};
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) bitmap.pixels.push_back(image.pixel(x, y) & 0xFFFFFF);
  return bitmap;
}

QPixmap picture_for(const QWidget& widget, std::string_view name) {
  QIcon picture = find_picture(name);
  if (picture.isNull()) return {};
  int size = widget.fontMetrics().height() * 5 / 2;
  return picture.pixmap(picture.availableSizes().value(0, QSize(size, size)), widget.devicePixelRatioF());
}

}  // namespace kv
