#include "post/wire/d_and_s/stop_technology.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

namespace kv {

tstop_technology read_stop_technology(std::string_view name, bool knows_m69) {
  std::string rest = upper_str(remove_blanks(name));
  auto first_field = [&] { return rest.substr(0, rest.find(',')); };
  auto take_field = [&] {
    std::string field = first_field();
    rest.erase(0, field.size() + 1);
    return field;
  };
  tstop_technology stops{.goes_on = knows_m69 && (first_field() == "CJ" || first_field() == "CS")};
  if (stops.goes_on) {
    take_field();
    stops.p = read_real(take_field()).value_or(0);
    stops.b = text_to_int(take_field()).value_or(0);
  }
  stops.with_m45 = rest == "M45";
  return stops;
}

}  // namespace kv
