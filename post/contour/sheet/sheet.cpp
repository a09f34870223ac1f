#include "post/contour/sheet/sheet.hpp"

namespace kv {
namespace {

tpoint place_of(const tsheet& sheet, const tpoint& first, int column, int row) {
  const double row_step = sheet.staggered ? sheet.step.y / 2 : sheet.step.y;
  const double shift = sheet.staggered && row % 2 == 1 ? sheet.step.x / 2 : 0;
  return {column * sheet.step.x + first.x + shift, row * row_step + first.y};
}

}  // namespace

std::vector<tpoint> sheet_places(const tsheet& sheet, const tsheet_order& order, const tpoint& first) {
  const int runs = order.by_columns ? sheet.columns : sheet.rows, parts = order.by_columns ? sheet.rows : sheet.columns;
  const bool counts_down = order.by_columns == order.from_other_side;
  std::vector<tpoint> places;
  for (int i = 0; i < runs && parts > 0; ++i) {
    const int run = counts_down ? runs - 1 - i : i;
    const bool back = order.first_run_back != (order.alternates && i % 2 == 1);
    for (int k = 0; k < parts; ++k) {
      const int part = back ? parts - 1 - k : k;
      places.push_back(order.by_columns ? place_of(sheet, first, run, part) : place_of(sheet, first, part, run));
    }
  }
  return places;
}

}  // namespace kv
