#pragma once
// Inserts by their short ISO code: shape letter, two digits of size and two of nose radius, as in "C1208". A round one
// has "M0" for a metric size in place of the radius, else "00".
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

double iso_nose_radius(int digits);                           // 99999.9 when there is none such
double iso_included_angle(char shape);                        // 0 for round and unknown ones
double iso_insert_size(bool metric, int digits, char shape);  // of the inscribed circle; 0 when there is none such

struct tinsert {
  char shape = 0;
  double size = 0, included_angle = 0;
  double nose_radius = 0;  // of a round one: half its size
};
std::optional<tinsert> iso_insert(std::string_view code);
// All that there are, shape by shape.
std::vector<std::string> iso_insert_codes();

}  // namespace kv
