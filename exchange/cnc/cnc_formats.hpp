#pragma once
// The sixteen ways to read a CNC program, in the order of the open dialog's filters.
#include <array>

namespace kv {

enum class tcnc_dialect { iso, plain_language, keywords };

struct tcnc_format {
  tcnc_dialect dialect = tcnc_dialect::iso;
  double unit = 1;                // millimetres
  bool zero_padding = false;      // numbers lack their last zeros, and centres their signs
  bool implied_decimals = false;  // a number without a point counts thousandths
  bool incremental = false;       // until G90
  bool relative_centre = false;   // counted from the start of the arc
  double lathe_divisor = 0;       // Z runs along x, and X divided by this along y; 0 = no lathe
  bool compensation_clean_up = false;

  constexpr bool is_lathe() const { return lathe_divisor != 0; }
};

// Format 1 comes first.
inline constexpr std::array<tcnc_format, 16> cnc_formats = {{
    {.implied_decimals = true, .incremental = true, .relative_centre = true, .compensation_clean_up = true},
    {.unit = 0.254, .zero_padding = true, .implied_decimals = true, .incremental = true, .relative_centre = true},
    {.implied_decimals = true},
    {.dialect = tcnc_dialect::plain_language},
    {.dialect = tcnc_dialect::keywords},
    {.implied_decimals = true, .relative_centre = true},
    {},
    {.implied_decimals = true, .relative_centre = true},
    {.implied_decimals = true, .relative_centre = true},
    {.relative_centre = true},
    {.implied_decimals = true, .relative_centre = true, .lathe_divisor = 2},
    {.implied_decimals = true, .relative_centre = true, .lathe_divisor = 1},
    {.lathe_divisor = 2},
    {.lathe_divisor = 1},
    {.dialect = tcnc_dialect::keywords, .lathe_divisor = 2},
    {.dialect = tcnc_dialect::keywords, .lathe_divisor = 1},
}};

}  // namespace kv
