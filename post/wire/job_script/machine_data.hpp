#pragma once
// What the INI file of the job-script machine tells: its models, materials and wires, clearances, and the surface
// qualities that its control can ask its own database for.
#include "platform/base/ini.hpp"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

struct tscript_material {
  std::string name, code;
};

struct tscript_wire {
  std::string name;
  double steepest = 0;  // radians that it may lean; 0 = any
};

std::vector<std::string> read_script_models(const tini& ini);
std::vector<tscript_material> read_script_materials(const tini& ini, std::string_view language_code);
std::vector<tscript_wire> read_script_wires(const tini& ini);
// By offset register; none is 0.
std::map<int, float> read_script_clearances(const tini& ini);

// What the operator asks for with the technology name of a pass: "V2S0Q1", or "CJ,3" for sectors.
struct ttechnology_wishes {
  bool speed = true, quality = false;
  int variocut = 0;
  std::optional<double> sector_length;  // behind each stop point

  // A name that asks for sectors leaves the rest as it is.
  void parse_technology_text(std::string_view name);
};

struct tsurface_quality {
  double ra = 0, tkm = 0, te = 0;
};

// For so many cuts in a work of that height. `machine` is "MODEL/WIRE/MATERIAL CODE"; where the file has nothing for
// the wishes, the nearest ones are taken.
std::optional<tsurface_quality> select_quality(const tini& ini, std::string_view machine,
                                               const ttechnology_wishes& wishes, int cuts, double height);

}  // namespace kv
