#pragma once
// Contours of the drawing become the tool path of a profile, a slot, a pocket or a facing.
#include "cam/milling/frame/outlines.hpp"
#include "cam/warnings.hpp"
#include "common/records/milling_parameters.hpp"
#include "drawing/document/document.hpp"

#include <span>
#include <string>

namespace kv {

struct tmilling_order {
  tmilling_parameters parameters;
  std::string name;
  double top = 0, bottom = 0;
  std::uint8_t colour = 0;  // 1 to 27; 0 = that of all machinings
  bool check_name = true;   // error 355 when an object has it
  // Contours that get the same profile, each by an order of its own.
  const toutlines* made_at_once = nullptr;
};

struct tmilling_result {
  tdrawing_object* path = nullptr;
  int error = 0;
  twarnings warnings;
};

// Adds the path with its image. After an error the drawing is as before, but for problem marks.
tmilling_result build_milling_toolpath(tdocument& drawing, const tmilling_order& order,
                                       std::span<tdrawing_object* const> contours);

}  // namespace kv
