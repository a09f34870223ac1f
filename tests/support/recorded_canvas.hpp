#pragma once
// A canvas that writes down what is drawn on it, a line for each call: "line 0,0 10,5 solid 1 0000ff".
#include "platform/gui/canvas.hpp"

#include <array>
#include <cstdio>
#include <string>
#include <vector>

namespace kv {

class trecorded_canvas : public tcanvas {
 public:
  explicit trecorded_canvas(tpixels size = {200, 100}) : size_(size) {}

  std::vector<std::string> calls;

  tpixels size() const override { return size_; }
  void set_pen(const tpen& pen) override { pen_ = pen; }
  void lines(std::span<const tscreen_point> corners) override {
    std::string call = "line";
    for (const tscreen_point& corner : corners) call += ' ' + text_of(corner);
    static constexpr std::array patterns{"none", "solid", "dash", "dot", "dash-dot"};
    call +=
        std::string(" ") + patterns[static_cast<std::size_t>(pen_.pattern)] + ' ' + std::to_string(pen_.width) + ' ';
    calls.push_back(call + (pen_.invert ? "inverted" : text_of(pen_.colour)));
  }
  void rectangle(const tscreen_box& box) override { calls.push_back("rectangle " + text_of(box)); }
  void pixel(tscreen_point at, tcolour colour) override {
    calls.push_back("pixel " + text_of(at) + ' ' + text_of(colour));
  }
  void fill(const tscreen_box& box, tcolour colour) override {
    calls.push_back("fill " + text_of(box) + ' ' + text_of(colour));
  }
  void bitmap(tscreen_point at, const tbitmap&) override { calls.push_back("bitmap " + text_of(at)); }
  void clip(const tscreen_box& box) override { calls.push_back("clip " + text_of(box)); }
  void set_font(const tfont& font) override { font_ = font; }
  void text(tscreen_point at, std::string_view text, tcolour colour, ttext_anchor) override {
    calls.push_back("text " + text_of(at) + ' ' + text_of(colour) + ' ' + std::string(text));
  }
  // Every letter is half as wide as high.
  tpixels text_size(std::string_view text) const override {
    const int height = std::abs(font_.height);
    return {static_cast<int>(text.size()) * height / 2, height};
  }

 private:
  static std::string text_of(tscreen_point p) { return std::to_string(p.x) + ',' + std::to_string(p.y); }
  static std::string text_of(const tscreen_box& b) {
    return text_of(tscreen_point{b.left, b.top}) + ' ' + text_of(tscreen_point{b.right, b.bottom});
  }
  static std::string text_of(tcolour colour) {  // red, green, blue
    std::array<char, 8> text{};
    std::snprintf(text.data(), text.size(), "%06x", pixel_of(colour));
    return text.data();
  }

  tpixels size_;
  tpen pen_;
  tfont font_;
};

}  // namespace kv
