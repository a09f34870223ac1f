#include "cam/lathe/tools/inserts.hpp"

#include "common/geometry/scalar.hpp"
#include "drawing/document/object.hpp"

#include <algorithm>
#include <array>

namespace kv {

namespace {

constexpr std::array radius_digits{0, 2, 4, 8, 12, 16, 24, 32};

struct tsize {
  int digits;
  double circle;
};
struct tshape_sizes {
  char shape;
  double degrees;
  std::array<tsize, 9> sizes;
  bool metric = false;
};
constexpr tshape_sizes shapes[]{
    {'C', 80, {{{5, 5.56}, {6, 6.35}, {9, 9.525}, {12, 12.7}, {16, 15.875}, {19, 19.05}, {25, 25.4}}}},
    {'D', 55, {{{6, 6}, {7, 6.35}, {11, 9.525}, {15, 12.7}}}},
    {'K', 55, {{{16, 16}}}},
    {'R', 0, {{{5, 5}, {6, 6}, {8, 8}, {10, 10}, {12, 12}, {16, 16}, {20, 20}, {25, 25}, {32, 32}}}, true},
    {'R', 0, {{{6, 6.35}, {9, 9.525}, {12, 12.7}, {15, 15.875}, {19, 19.05}, {25, 25.4}, {31, 31.75}}}},
    {'S', 90, {{{3, 3.97}, {9, 9.525}, {12, 12.7}, {15, 15.875}, {19, 19.05}, {25, 25.4}}}},
    {'T', 60, {{{6, 3.97}, {9, 5.56}, {11, 6.35}, {16, 9.525}, {22, 12.7}, {27, 15.875}, {33, 19.05}}}},
    {'V', 35, {{{11, 6.35}, {16, 9.525}, {22, 12.7}}}},
    {'W', 80, {{{6, 9.525}, {8, 12.7}, {13, 19.05}}}}};

// -1 where there are no two digits.
int number_at(std::string_view code, std::size_t at) {
  auto is_digit = [&](std::size_t i) { return i < code.size() && code[i] >= '0' && code[i] <= '9'; };
  return is_digit(at) && is_digit(at + 1) ? 10 * (code[at] - '0') + code[at + 1] - '0' : -1;
}

std::string two_digits(int n) { return {static_cast<char>('0' + n / 10), static_cast<char>('0' + n % 10)}; }

}  // namespace

double iso_nose_radius(int digits) { return std::ranges::count(radius_digits, digits) > 0 ? digits / 10.0 : no_value; }

double iso_included_angle(char shape) {
  const auto* found = std::ranges::find(shapes, shape, &tshape_sizes::shape);
  return found != std::end(shapes) ? deg_to_rad(found->degrees) : 0;
}

double iso_insert_size(bool metric, int digits, char shape) {
  for (const tshape_sizes& row : shapes) {
    if (row.shape != shape || (shape == 'R' && row.metric != metric)) continue;
    const auto found = std::ranges::find(row.sizes, digits, &tsize::digits);
    if (found != row.sizes.end()) return found->circle;
  }
  return 0;
}

std::optional<tinsert> iso_insert(std::string_view code) {
  if (code.size() < 3) return {};
  const char shape = code[0];
  const double size = iso_insert_size(code.substr(3).starts_with('M'), number_at(code, 1), shape);
  const double radius = shape == 'R' ? size / 2 : iso_nose_radius(number_at(code, 3));
  if (size == 0 || radius == no_value) return {};
  return tinsert{shape, size, iso_included_angle(shape), radius};
}

std::vector<std::string> iso_insert_codes() {
  std::vector<std::string> codes;
  for (const tshape_sizes& row : shapes) {
    for (const tsize& size : row.sizes) {
      if (size.digits == 0) continue;
      const std::string head = row.shape + two_digits(size.digits);
      if (row.shape == 'R') codes.push_back(head + (row.metric ? "M0" : "00"));
      else
        for (const int radius : radius_digits) codes.push_back(head + two_digits(radius));
    }
  }
  return codes;
}

}  // namespace kv
