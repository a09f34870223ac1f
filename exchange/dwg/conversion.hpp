#pragma once
// From what a file holds to elements in the plane that the operator has chosen.
#include "exchange/dwg/dwg_import.hpp"
#include "exchange/dwg/dwg_reader.hpp"
#include "exchange/import/progress.hpp"

namespace kv::dwg {

tlayered_import convert_drawing(const tdrawing& drawing, const tdwg_options& options,
                                timport_progress* progress = nullptr);

}  // namespace kv::dwg
