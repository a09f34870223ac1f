#include "cam/milling/milling_config.hpp"

#include <cmath>
#include <type_traits>

namespace kv {

namespace {

void shared_fields(auto& defaults, auto& parameters, auto field) {
  field(defaults.nferr, parameters.nferr);
  field(defaults.diam, parameters.diam);
  field(defaults.rotac, parameters.rotac);
  field(defaults.refr, parameters.refr);
  field(defaults.rotinv, parameters.rotinv);
  field(defaults.avan1, parameters.avan1);
  field(defaults.avan2, parameters.avan2);
  field(defaults.avansa, parameters.avansa);
  field(defaults.avaram, parameters.avaram);
  field(defaults.avanet, parameters.avanet);
  field(defaults.prof, parameters.prof);
  field(defaults.ncomp, parameters.ncomp);
  field(defaults.vcomp, parameters.vcomp);
  field(defaults.tcomp, parameters.tcomp);
  field(defaults.tcompa, parameters.tcompa);
  field(defaults.matriz, parameters.matriz);
  field(defaults.poralt, parameters.poralt);
  field(defaults.raiopo, parameters.raiopo);
  field(defaults.corrige, parameters.corrige);
}

template <class To, class From>
void assign(To& to, From from) {
  if constexpr (std::is_integral_v<To> && std::is_floating_point_v<From>)
    to = std::abs(from) < 2e9 ? static_cast<To>(std::round(from)) : 0;
  else to = static_cast<To>(from);
}

}  // namespace

tmilling_parameters load_milling_defaults(const tmilling_config& defaults) {
  tmilling_parameters parameters{.tool_name = defaults.tool_name.view()};
  shared_fields(defaults, parameters, [](const auto& kept, auto& used) { assign(used, kept); });
  return parameters;
}

void store_milling_defaults(tmilling_config& defaults, const tmilling_parameters& parameters) {
  defaults.tool_name = parameters.tool_name.view();
  shared_fields(defaults, parameters, [](auto& kept, const auto& used) { assign(kept, used); });
}

}  // namespace kv
