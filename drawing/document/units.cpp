#include "drawing/document/units.hpp"

#include "common/geometry/scalar.hpp"

#include <initializer_list>

namespace kv {

namespace {
constexpr std::array linear_factors{1.0, 25.4, 304.8}, angular_factors{pi / 180, 1.0, pi / 200};
constexpr std::array speed_factors{1.0, 0.3048};

std::string in_brackets(std::initializer_list<std::string_view> parts) {
  constexpr std::size_t longest = 19;
  std::string name = "(";
  for (std::string_view part : parts) name += part;
  return (name + ')').substr(0, longest);
}
}  // namespace

double tunits::linear_unit_factor() const { return linear_factors[linear]; }
double tunits::angular_unit_factor() const { return angular_factors[angular]; }
double tunits::speed_unit_factor() const { return speed_factors[speed]; }

void tunits::set_unit_names(const tunit_words& words) {
  const std::array lengths{words.millimetre, words.inch, words.foot};
  const std::array angles{words.degree, words.radian, words.grad};
  for (std::size_t i = 0; i < 3; ++i) {
    linear_[i] = in_brackets({lengths[i]});
    linear_per_time_[i] = in_brackets({lengths[i], "/", words.per_time});
    linear_per_turn_[i] = in_brackets({lengths[i], "/", words.per_turn});
    angular_[i] = in_brackets({angles[i]});
    for (std::size_t j = 0; j < 3; ++j) feed_[i * 3 + j] = in_brackets({angles[i], ",", lengths[j]});
  }
  speed_ = {in_brackets({words.metre, "/", words.per_time}), in_brackets({words.foot, "/", words.per_time})};
}

}  // namespace kv
