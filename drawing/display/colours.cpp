#include "drawing/display/colours.hpp"

#include <utility>

namespace kv {

tcolour_table default_screen_colours() {
  static constexpr std::pair<tcolors, tcolour> own_colours[] = {
      {back_c, make_colour(0, 0, 0)},         {dest_c, make_colour(255, 0, 255)},
      {ativa_c, make_colour(255, 255, 0)},    {grade_c, make_colour(191, 191, 191)},
      {origem_c, make_colour(191, 191, 191)}, {oriusr_c, make_colour(127, 127, 127)},
      {constr_c, make_colour(255, 255, 255)}, {trajet_c, make_colour(255, 0, 0)},
      {usinag_c, make_colour(0, 255, 255)},   {usiaux_c, make_colour(0, 0, 255)},
      {cfxusi_c, make_colour(0, 255, 255)},   {simul1_c, make_colour(0, 255, 255)},
      {simul2_c, make_colour(0, 0, 255)},     {render_c, make_colour(191, 191, 191)},
      {p_ord_c, make_colour(255, 0, 0)},      {c_ord_c, make_colour(255, 0, 0)},
      {texto_c, make_colour(0, 255, 0)},      {cota_c, make_colour(0, 127, 255)},
      {parc_c, make_colour(255, 0, 255)},     {deco_c, make_colour(0, 255, 0)},
      {analok_c, make_colour(127, 127, 127)}, {analerr_c, make_colour(191, 0, 191)},
      {origemx_c, make_colour(255, 0, 0)},    {origemy_c, make_colour(0, 255, 0)},
      {origemz_c, make_colour(0, 0, 255)},    {oriusrx_c, make_colour(127, 0, 0)},
      {oriusry_c, make_colour(0, 127, 0)},    {oriusrz_c, make_colour(0, 0, 127)},
      {ferr_c, make_colour(255, 255, 0)},     {eropar_c, make_colour(255, 0, 0)},
      {erocon_c, make_colour(255, 0, 255)},   {trjass_c, make_colour(255, 127, 127)},
  };
  tcolour_table colours{};
  for (const auto& [role, colour] : own_colours) colours[role] = colour;
  // The operator's 27: every mixture of three levels, red varying fastest.
  constexpr std::array levels{0u, 127u, 255u};
  for (std::size_t i = 0; i < 27; ++i)
    colours[cor01_c + i] = make_colour(levels[i % 3], levels[i / 3 % 3], levels[i / 9]);
  return colours;
}

tcolour_table default_print_colours() {
  tcolour_table colours = default_screen_colours();
  colours[ativa_c] = make_colour(191, 191, 0);
  colours[constr_c] = make_colour(0, 0, 0);
  return colours;
}

tline_style line_style(std::uint8_t style) {
  using enum tline_pattern;
  static constexpr std::array<tline_style, 6> styles = {{{none}, {solid}, {dash}, {dot}, {dash_dot}, {solid, 2}}};
  return style < styles.size() ? styles[style] : tline_style{};
}

}  // namespace kv
