#include "post/wire/d_and_s/stop_technology.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/wire/technology_names.hpp"

namespace kv {

tstop_technology read_stop_technology(std::string_view name, bool knows_m69) {
  std::string rest = upper_str(remove_blanks(name));
  const std::string first = rest.substr(0, rest.find(','));
  tstop_technology stops{.goes_on = knows_m69 && (first == "CJ" || first == "CS")};
  if (stops.goes_on) {
    take_field(rest);
    stops.p = read_real(take_field(rest)).value_or(0);
    stops.b = text_to_int(take_field(rest)).value_or(0);
  }
  stops.with_m45 = rest == "M45";
  return stops;
}

}  // namespace kv
