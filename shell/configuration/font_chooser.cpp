#include "shell/configuration/font_chooser.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "drawing/text/outline_font.hpp"
#include "platform/gui/canvas.hpp"

#include <cmath>

namespace kv {

namespace {

constexpr int face_list = 100, bold_box = 101, italic_box = 102, sample_area = 110;
const tdialog_use faces_use("FONTES", 601, {face_list, bold_box, italic_box, sample_area});

tpoint point_on(const tbezier& curve, double t) {
  const double s = 1 - t;
  return s * s * s * curve[0] + 3 * s * s * t * curve[1] + 3 * s * t * t * curve[2] + t * t * t * curve[3];
}

// With the start of its baseline at a place of the canvas.
void draw_contour(tcanvas& canvas, const tcontour& contour, const tpoint& place, double height) {
  constexpr int chords = 8;
  std::vector<tscreen_point> corners;
  auto add = [&](const tpoint& point) {
    corners.push_back({static_cast<std::int32_t>(std::lround(place.x + point.x * height)),
                       static_cast<std::int32_t>(std::lround(place.y - point.y * height))});
  };
  for (const auto& [curve, straight] : contour) {
    add(curve[0]);
    for (int chord = 1; !straight && chord < chords; ++chord) add(point_on(curve, double(chord) / chords));
    add(curve[3]);
  }
  canvas.lines(corners);
}

class tfaces_dialog : public thelped_dialog {
 public:
  tfaces_dialog() : thelped_dialog(faces_use.help_context) {}

  void setup(tdialog& dialog) override {
    for (const std::string& name : installed_faces()) dialog.add_entry(face_list, name);
    dialog.select(face_list, 0);
    take_choice(dialog);
  }

  void draw(tdialog&, int, tcanvas& canvas) override {
    const auto [width, height] = canvas.size();
    canvas.fill({0, 0, width, height}, make_colour(255, 255, 255));
    if (!font_) return;
    const double letter_height = height * 0.55;
    tpoint place{height * 0.15, height * 0.72};
    for (char32_t letter : std::u32string_view(U"ABC abc 123")) {
      const tglyph_outline outline = font_->outline(letter);
      for (const tcontour& contour : outline.contours) draw_contour(canvas, contour, place, letter_height);
      place.x += outline.advance * letter_height;
    }
  }

  tchosen_face face;

 private:
  void react(tdialog& dialog, int id, tnotice what) override {
    const bool style_changed = (id == bold_box || id == italic_box) && what == tnotice::clicked;
    if (style_changed || what == tnotice::selection_changed) take_choice(dialog);
  }

  void take_choice(tdialog& dialog) {
    face = {dialog.entry_text(face_list, dialog.selected(face_list)), dialog.checked(bold_box) ? 700 : 400,
            dialog.checked(italic_box)};
    font_ = toutline_font::installed(face.name, face.weight, face.italic);
    dialog.enable(button_ok, font_ != nullptr);
    dialog.repaint(sample_area);
  }

  std::unique_ptr<toutline_font> font_;
};

}  // namespace

std::optional<tchosen_face> choose_face(tui& ui) {
  tfaces_dialog dialog;
  if (ui.run_dialog(faces_use.name, dialog) != button_ok) return std::nullopt;
  return dialog.face;
}

}  // namespace kv
