// A hole-drilling EDM machine that takes no program, but a list of named waypoints.
#include "common/text/format.hpp"
#include "post/engine/machine.hpp"
#include "post/start_holes/start_hole_run.hpp"

#include <algorithm>

namespace kv {
namespace {

constexpr int numbered = 120;

class tpost_drill_04 : public tstart_hole_run {
 public:
  explicit tpost_drill_04(tpost_job& of) : tstart_hole_run(of, {.number = {.point = tpoint_form::padded}}) {}

 private:
  void post_hole(const tpoint& place) override {
    ++holes_;
    post_block([&] {
      post_write("wpt\t" + waypoint_name());
      for (double value : {place.x, place.y, 1.0}) post_write("\t" + number_text(value));
    });
  }

  std::string waypoint_name() const {
    if (option(numbered)) return "F" + int_to_str(holes_);
    std::string name = job.operation;
    // A tab would end the field, and a line's end the waypoint.
    std::ranges::replace_if(
        name, [](unsigned char c) { return c < ' '; }, '_');
    return name;
  }

  void post_sequence_end() override {}

  int holes_ = 0;
};

constexpr const char* names = R"(group "Nome da Furação|Drill Name|Nombre del Agujero|Nom du Trou"
  radio 120 "Numerado|Numbered|Numerado|Numéroté" checked
  radio 121 @machining_name
)";

KELVORANE_MACHINE_NAMES("Furação por eletroerosão, lista de pontos", "Hole-drilling EDM, waypoint list",
                        "Taladrado por electroerosión, lista de puntos", "Perçage par électroérosion, liste de points");

const tpost_machine machine({.name = "post_drill_04",
                             .names = own_machine_names,
                             .process = machine_wire,
                             .help_number = 244,
                             .writes_report = false,
                             .fields = "",
                             .controls = {{.description = names}},
                             .make = make_run<tpost_drill_04>});

}  // namespace
}  // namespace kv
