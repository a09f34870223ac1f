#include "exchange/cnc/cnc_reader.hpp"

#include "common/faults.hpp"
#include "common/geometry/arcs.hpp"
#include "drawing/document/within_memory.hpp"
#include "exchange/cnc/iso_blocks.hpp"
#include "exchange/cnc/plain_blocks.hpp"
#include "exchange/import/imported_elements.hpp"
#include "exchange/import/line_reader.hpp"
#include "platform/base/faults.hpp"

namespace kv {

namespace {

template <class Blocks>
int read_program(tline_reader& lines, Blocks blocks) {
  const bool read = within_memory([&] {
    while (lines.next()) blocks.read_line(lines.count(), lines.line());
    blocks.finish();
  });
  return read ? lines.error() : fault::no_memory;
}

telement element_of(const tcnc_move& move) {
  if (move.middle) {
    arc_through_three_points(move.start, *move.middle, move.end);
    if (!geo_construction.empty()) return arc_element(geo_construction[0].arc());
  }
  return segment_element(segment_between(move.start, move.end));
}

}  // namespace

tline_result import_agie(tdocument& document, const tpath& path, int format_number, bool with_rapids) {
  if (format_number < 1 || format_number > std::ssize(cnc_formats)) return {fault::value_out_of_range};
  tline_reader lines(path);
  if (lines.error() != 0) return {lines.error()};

  const tcnc_format& format = cnc_formats[format_number - 1];
  tcnc_moves moves(format, with_rapids);
  tlost_lines lost;
  const int error = format.dialect == tcnc_dialect::plain_language
                        ? read_program(lines, tplain_blocks(format, moves, lost))
                        : read_program(lines, tiso_blocks(format, moves, lost));
  timported_elements elements;
  for (const tcnc_move& move : moves.finish())
    if (!move.removed) elements.add(element_of(move));
  return {first_error(error, elements.enter(document)), {}, std::move(lost)};
}

}  // namespace kv
