#include "exchange/dwg/dwg_import.hpp"

#include "drawing/document/within_memory.hpp"
#include "exchange/dwg/conversion.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/faults.hpp"
#include "platform/files/files.hpp"

namespace kv {

namespace {

dwg::tdrawing read_file(const tpath& path) {
  std::string bytes;
  const int error = read_whole_file(path, bytes);
  return error != 0 ? dwg::tdrawing{.error = error} : dwg::read_drawing(bytes);
}

}  // namespace

tlayered_import import_dwg(tgraphic_view& view, const tpath& path, const tdwg_options& options) {
  dwg::tdrawing drawing;
  if (!within_memory([&] { drawing = read_file(path); })) return {.error = fault::no_memory};
  if (drawing.blocks.empty()) return {.error = drawing.error};
  timport_progress progress(view, "FEED_BACK2", "Conversão DWG"_t);
  return dwg::convert_drawing(drawing, options, &progress);
}

}  // namespace kv
