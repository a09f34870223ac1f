#include "platform/gui/qt/painting/cursors.hpp"

#include <QPainter>
#include <QPainterPath>
#include <QPixmap>

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace kv {
namespace {

constexpr int size = 32, hot_spot = 10;
constexpr double sign_place = 16, arm = 9.5, gap = 2;

// In a square of 12.
using tline = std::vector<QPointF>;
struct tsign {
  std::string_view name;
  std::vector<tline> lines;
  std::vector<QRectF> rounds;
};

const std::vector<tsign>& signs() {
  static const tline left_barb{{2, 4}, {0, 6}, {2, 8}}, right_barb{{10, 4}, {12, 6}, {10, 8}};
  static const QRectF big(1, 1, 10, 10), small(4, 4, 4, 4);
  static const std::vector<tsign> all = {
      {"lens", {{{8, 8}, {12, 12}}}, {{1, 1, 8, 8}}},
      {"point", {{{6, 2}, {10, 6}, {6, 10}, {2, 6}, {6, 2}}}},
      {"line", {{{1, 11}, {11, 1}}}},
      {"arc", {{{1, 11}, {1.5, 7.5}, {3.5, 4}, {7, 1.8}, {11, 1}}}},
      {"circle", {}, {big}},
      {"rectangle", {{{0, 2}, {12, 2}, {12, 10}, {0, 10}, {0, 2}}}},
      {"triangle", {{{6, 1}, {12, 11}, {0, 11}, {6, 1}}}},
      {"contour", {{{0, 11}, {0, 3}, {8, 3}}, {{6, 1}, {8, 3}, {6, 5}}}},
      {"corner", {{{1, 0}, {1, 11}, {12, 11}}}},
      {"cut start", {{{0, 9}, {12, 9}}, {{4, 2}, {4, 12}}, {{0, 4}, {3, 4}}}},
      {"cut end", {{{0, 9}, {12, 9}}, {{8, 2}, {8, 12}}, {{9, 4}, {12, 4}}}},
      {"cut middle", {{{0, 9}, {4, 9}}, {{8, 9}, {12, 9}}, {{4, 4}, {4, 12}}, {{8, 4}, {8, 12}}}},
      {"cut", {{{1, 1}, {9, 9}}, {{9, 1}, {1, 9}}}, {{0, 8, 3, 3}, {8, 8, 3, 3}}},
      {"stop", {{{3, 0}, {9, 0}, {12, 3}, {12, 9}, {9, 12}, {3, 12}, {0, 9}, {0, 3}, {3, 0}}, {{3, 6}, {9, 6}}}},
      {"window",
       {{{0, 1}, {4, 1}},
        {{8, 1}, {12, 1}, {12, 4}},
        {{12, 8}, {12, 11}, {8, 11}},
        {{4, 11}, {0, 11}, {0, 8}},
        {{0, 4}, {0, 1}}}},
      {"tie", {{{1, 11}, {11, 1}}, {{6, 1}, {11, 1}, {11, 6}}}},
      {"taper without", {{{0, 11}, {12, 11}}, {{3, 11}, {6, 0}}}},
      {"taper", {{{0, 11}, {12, 11}}, {{3, 11}, {6, 0}}, {{9, 11}, {12, 0}}}},
      {"cone", {{{0, 11}, {4, 1}}, {{12, 11}, {8, 1}}}, {{0, 9, 12, 3}, {4, 0, 4, 2}}},
      {"cylinder", {{{1, 10}, {1, 1}}, {{11, 10}, {11, 1}}}, {{1, 9, 10, 3}, {1, 0, 10, 2}}},
      {"radius", {{{6, 6}, {10, 2}}}, {big}},
      {"pencil", {{{1, 11}, {2, 8}, {9, 1}, {11, 3}, {4, 10}, {1, 11}}}},
      {"horizontal", {{{0, 6}, {12, 6}}, left_barb, right_barb}},
      {"vertical", {{{6, 0}, {6, 12}}, {{4, 2}, {6, 0}, {8, 2}}, {{4, 10}, {6, 12}, {8, 10}}}},
      {"aligned", {{{1, 11}, {11, 1}}, {{1, 8}, {1, 11}, {4, 11}}, {{8, 1}, {11, 1}, {11, 4}}}},
      {"inclined", {{{1, 11}, {11, 1}}, {{1, 11}, {12, 11}}, {{8, 1}, {11, 1}, {11, 4}}}},
      {"x", {{{2, 1}, {10, 11}}, {{10, 1}, {2, 11}}}},
      {"y", {{{2, 1}, {6, 6}, {10, 1}}, {{6, 6}, {6, 11}}}},
      {"diameter", {{{0, 12}, {12, 0}}}, {big}},
      {"angle", {{{10, 1}, {1, 11}, {12, 11}}, {{5, 7}, {7, 9}, {7, 11}}}},
      {"text", {{{1, 11}, {6, 0}, {11, 11}}, {{3, 7}, {9, 7}}}},
      {"add", {{{6, 1}, {6, 11}}, {{1, 6}, {11, 6}}}},
      {"list", {{{0, 2}, {12, 2}}, {{0, 6}, {12, 6}}, {{0, 10}, {12, 10}}}},
      {"points", {{{1, 10}, {6, 3}, {11, 9}}}, {{0, 9, 2, 2}, {5, 2, 2, 2}, {10, 8, 2, 2}}},
      {"circles", {{{3.5, 7}, {7, 4}}}, {{0, 7, 4, 4}, {7, 0, 4, 4}}},
      {"values", {{{1, 11}, {2, 8}, {9, 1}, {11, 3}, {4, 10}, {1, 11}}, {{7, 11}, {12, 11}}}},
  };
  return all;
}

QPainterPath cross() {
  QPainterPath path;
  for (const QPointF& way : {QPointF(1, 0), QPointF(-1, 0), QPointF(0, 1), QPointF(0, -1)}) {
    const QPointF middle(hot_spot + 0.5, hot_spot + 0.5);
    path.moveTo(middle + gap * way);
    path.lineTo(middle + arm * way);
  }
  return path;
}

void add_sign(QPainterPath& path, std::string_view name) {
  const auto sign = std::ranges::find(signs(), name, &tsign::name);
  if (sign == signs().end()) return;
  const QPointF place(sign_place + 1.5, sign_place + 1.5);
  for (const tline& line : sign->lines) {
    path.moveTo(place + line.front());
    for (const QPointF& corner : line) path.lineTo(place + corner);
  }
  for (const QRectF& round : sign->rounds) path.addEllipse(round.translated(place));
}

}  // namespace

QCursor find_cursor(std::string_view name, double scale) {
  constexpr std::string_view crossed = "cross";
  if (name == "wait") return Qt::WaitCursor;
  if (!name.starts_with(crossed)) return Qt::ArrowCursor;
  QPainterPath path = cross();
  if (name.size() > crossed.size()) add_sign(path, name.substr(crossed.size() + 1));

  // Without a pixel ratio of its own: X11 ignores it, and would look for the hot spot at the wrong pixel.
  QPixmap picture(QSize(size, size) * scale);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(scale, scale);
  for (const auto& [colour, width] : {std::pair(Qt::black, 3.0), std::pair(Qt::white, 1.2)})
    painter.strokePath(path, QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.end();
  const auto centre = static_cast<int>((hot_spot + 0.5) * scale);
  return QCursor(picture, centre, centre);
}

}  // namespace kv
