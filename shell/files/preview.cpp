#include "shell/files/preview.hpp"

#include "drawing/file/drawing_file.hpp"
#include "platform/gui/canvas.hpp"
#include "platform/gui/pictures.hpp"

#include <algorithm>

namespace kv {

namespace {

// Lines of one pixel stay even only at whole factors.
int fitting_factor(tpixels picture, tpixels room) {
  return std::max(1, std::min(room.width / std::max(1, picture.width), room.height / std::max(1, picture.height)));
}

tbitmap enlarged(const tbitmap& picture, int factor) {
  tbitmap large{picture.width * factor, picture.height * factor};
  for (int y = 0; y < large.height; ++y)
    for (int x = 0; x < large.width; ++x)
      large.pixels.push_back(picture.pixels[y / factor * picture.width + x / factor]);
  return large;
}

}  // namespace

void tpreview::show(tdialog& dialog, const tpath& drawing) {
  picture_ = file_exists(drawing) ? read_drawing_preview(drawing) : std::nullopt;
  dialog.repaint(control);
}

void tpreview::draw(tcanvas& canvas) const {
  const tpixels room = canvas.size();
  const std::optional<tbitmap> shown =
      picture_ ? enlarged(*picture_, fitting_factor({picture_->width, picture_->height}, room))
               : vector_picture("no_preview", fitting_factor({120, 90}, room));
  if (shown) canvas.bitmap({(room.width - shown->width) / 2, 0}, *shown);
}

}  // namespace kv
