#pragma once
// How the system looks: flat fields and buttons, calm colours, on any desktop the same.
#include <QProxyStyle>

namespace kv {

// In pixels; the rows and distances of dialogs are measured in it. It follows only the size of the letters, since some
// fonts, such as Noto Sans, have much more room above and below them.
int line_height(const QFont&);

class tlook : public QProxyStyle {
 public:
  tlook();
  QPalette standardPalette() const override;
  void drawPrimitive(PrimitiveElement, const QStyleOption*, QPainter*, const QWidget*) const override;
  void drawComplexControl(ComplexControl, const QStyleOptionComplex*, QPainter*, const QWidget*) const override;
  QSize sizeFromContents(ContentsType, const QStyleOption*, const QSize&, const QWidget*) const override;
  QRect subElementRect(SubElement, const QStyleOption*, const QWidget*) const override;
  QRect subControlRect(ComplexControl, const QStyleOptionComplex*, SubControl, const QWidget*) const override;
  int pixelMetric(PixelMetric, const QStyleOption*, const QWidget*) const override;
  int layoutSpacing(QSizePolicy::ControlType, QSizePolicy::ControlType, Qt::Orientation, const QStyleOption*,
                    const QWidget*) const override;
  int styleHint(StyleHint, const QStyleOption*, const QWidget*, QStyleHintReturn*) const override;
  QIcon standardIcon(StandardPixmap, const QStyleOption*, const QWidget*) const override;
};

}  // namespace kv
