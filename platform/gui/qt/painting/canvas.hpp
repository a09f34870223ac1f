#pragma once
// A canvas on whatever the toolkit can paint on.
#include "platform/gui/canvas.hpp"

#include <QImage>
#include <QPainter>

namespace kv {

// The bitmap's own pixels, which a window would take for transparent.
QImage image_on(const tbitmap&);

// Its height is taken for that of the letters.
QFont styled_font(const tfont&);

class tqt_canvas : public tcanvas {
 public:
  // Makes the device's own pixels the unit.
  explicit tqt_canvas(QPaintDevice&);

  tpixels size() const override { return size_; }
  void set_pen(const tpen&) override;
  void lines(std::span<const tscreen_point>) override;
  void rectangle(const tscreen_box&) override;
  void pixel(tscreen_point, tcolour) override;
  void fill(const tscreen_box&, tcolour) override;
  void bitmap(tscreen_point, const tbitmap&) override;
  void clip(const tscreen_box&) override;
  void set_font(const tfont&) override;
  void text(tscreen_point, std::string_view, tcolour, ttext_anchor) override;
  tpixels text_size(std::string_view) const override;

  bool is_painting() const { return painter_.isActive(); }
  bool end() { return painter_.end(); }

 private:
  QPainter painter_;
  tpixels size_;
};

}  // namespace kv
