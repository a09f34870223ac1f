#include "companions/transfer/window/progress_bar.hpp"

#include "common/text/format.hpp"

#include <cmath>

namespace kv {
namespace {

constexpr tcolour green = make_colour(0, 255, 0), red = make_colour(255, 0, 0), amber = make_colour(255, 230, 0),
                  white = make_colour(255, 255, 255), grey = make_colour(170, 178, 188), black = 0;

int share_of(int whole, const ttransfer_state& state) {
  if (state.total <= 0) return whole;
  return static_cast<int>(std::lround(whole * static_cast<double>(state.done) / static_cast<double>(state.total)));
}

}  // namespace

std::string kilobytes_text(std::int64_t bytes) { return int_to_str(bytes / 1024) + "K"; }

std::string tprogress_bar::text() const {
  return sending ? int_to_str(share_of(100, state)) + "%" : kilobytes_text(state.done);
}

void tprogress_bar::draw(tcanvas& canvas) const {
  const auto [width, height] = canvas.size();
  const tcolour colour = tcp ? amber : state.held ? red : green;
  canvas.fill({0, 0, width, height}, white);
  canvas.fill({0, 0, share_of(width, state), height}, colour);
  // The frame tells of a line that is held from the first byte on.
  canvas.set_pen({.colour = state.held ? red : grey});
  canvas.rectangle({0, 0, width, height});
  if (!sending && state.done == 0) return;  // "0K" would be read as "OK"
  canvas.set_font({.height = height * 3 / 5});
  const tpixels size = canvas.text_size(text());
  canvas.text({(width - size.width) / 2, (height - size.height) / 2}, text(), black);
}

}  // namespace kv
