#pragma once
// Entities as figures: what the file tells in several objects is joined, and what isn't a curve is broken up.
#include "exchange/dwg/file/header.hpp"
#include "exchange/dwg/file/store.hpp"
#include "exchange/dwg/objects/objects.hpp"
#include "exchange/dwg/shapes/shapes.hpp"

#include <unordered_map>
#include <vector>

namespace kv::dwg {

struct tentity {
  thandle handle = 0;
  int type = 0;  // an object_type; others have no figures
  std::vector<tfigure> figures;
};

class tentity_reader {
 public:
  // The handles of the layers are in the table's order.
  tentity_reader(tobjects& objects, const tsections& sections, const std::vector<tclass>& classes,
                 std::vector<thandle> layers);

  // The visible ones. A damaged one is left out whole, and the objects note it.
  std::vector<tentity> read(const tentity_list& list);

 private:
  using tfigures = std::optional<std::vector<tfigure>>;  // none for a damaged entity

  tfigures read_figures(tentity_object& entity);
  tfigures read_polyline_2d(tentity_object& entity);
  tfigures read_polyline_3d(tentity_object& entity);
  tfigures read_mesh(tentity_object& entity);
  tfigures read_solid(tentity_object& entity);

  tobjects& objects_;
  std::unordered_map<int, int> class_types_;
  std::vector<thandle> layers_;
  tstore store_;
};

}  // namespace kv::dwg
