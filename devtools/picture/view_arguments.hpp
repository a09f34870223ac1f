#pragma once
// What the tools that draw without a display take from their arguments.
#include "common/text/numbers.hpp"
#include "drawing/view/view.hpp"

#include <cstdlib>
#include <iostream>
#include <string>
#include <vector>

namespace kv {

// "1,2.5,3" or "800x600"; ends the program when there are not so many.
inline std::vector<double> numbers_of(const std::string& text, char separator, std::size_t count) {
  std::vector<double> values;
  for (std::size_t at = 0; at <= text.size();) {
    const std::size_t end = std::min(text.find(separator, at), text.size());
    const auto value = read_real(text.substr(at, end - at));
    if (!value) break;
    values.push_back(*value);
    at = end + 1;
  }
  if (values.size() == count) return values;
  std::cerr << "not " << count << " numbers: " << text << '\n';
  std::exit(2);
}

// "WIDTHxHEIGHT"
inline void set_size(tgraphic_view& view, const std::string& text) {
  const auto size = numbers_of(text, 'x', 2);
  view.scale.client_width = static_cast<std::uint16_t>(size[0]);
  view.scale.client_height = static_cast<std::uint16_t>(size[1]);
}

// "X,Y,Z" in degrees
inline void set_turn(tgraphic_view& view, const std::string& text) {
  const auto turn = numbers_of(text, ',', 3);
  view.set_view_rotation(static_cast<float>(turn[0]), static_cast<float>(turn[1]), static_cast<float>(turn[2]));
  view.view.view_3d = true;
}

inline void set_window(tgraphic_view& view, const tbox& box) {
  view.set_view_window(static_cast<float>(box.xmin), static_cast<float>(box.ymin), static_cast<float>(box.xmax),
                       static_cast<float>(box.ymax));
}
// "XMIN,YMIN,XMAX,YMAX"
inline void set_window(tgraphic_view& view, const std::string& text) {
  const auto window = numbers_of(text, ',', 4);
  set_window(view, tbox{window[0], window[1], window[2], window[3]});
}

}  // namespace kv
