#pragma once
// Finds the objects of a file by their handles, and reads what all table entries and all entities begin with.
#include "exchange/dwg/file/allowance.hpp"
#include "exchange/dwg/file/fields.hpp"
#include "exchange/dwg/file/sections.hpp"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace kv::dwg {

// Those that are read.
namespace object_type {
enum : int {
  insert = 0x07,
  vertex_2d = 0x0A,
  vertex_3d = 0x0B,
  mesh_vertex = 0x0D,
  mesh_face = 0x0E,
  polyline_2d = 0x0F,
  polyline_3d = 0x10,
  arc = 0x11,
  circle = 0x12,
  line = 0x13,
  point = 0x1B,
  face = 0x1C,
  mesh = 0x1D,
  quadrangle = 0x1F,
  ellipse = 0x23,
  spline = 0x24,
  region = 0x25,
  solid = 0x26,
  block_control = 0x30,
  block_record = 0x31,
  layer_control = 0x32,
  layer = 0x33,
  light_polyline = 0x4D,
  proxy = 0x1F2
};
}

// Both streams stand behind what has been read of it.
struct tobject {
  thandle handle = 0;
  int type = 0;
  tfields data;
  tbits links;  // the handles of other objects

  thandle link() { return links.handle(handle); }
  std::vector<thandle> read_links(std::uint64_t count);
  bool failed() const { return data.failed() || links.failed(); }
};

struct tentity_object : tobject {
  thandle layer = 0;
  thandle previous = 0, next = 0;  // in its list, up to 2000
  bool invisible = false, in_store = false;
  tbits picture;
};

// The entities of a block, or the members of a polyline.
struct tentity_list {
  std::vector<thandle> handles;  // from 2004 on
  thandle first = 0, last = 0;   // before
};

class tobjects {
 public:
  // The sections stay the caller's.
  explicit tobjects(const tsections& sections);

  // Whether anything that was asked for was damaged.
  bool damaged() const { return damaged_; }
  void note_damage() { damaged_ = true; }
  bool exists(thandle handle) { return find(handle) != nullptr; }
  thandle first_of_type(int type);

  // Each object is given once only, and none with a wrong checksum.
  std::optional<tobject> table_object(thandle handle, int type);
  // Those that can be read, in their order. The result is whether that were all.
  bool walk(const tentity_list& list, const std::function<void(tentity_object&)>& take);

 private:
  struct tplace {
    thandle handle = 0;
    std::uint64_t offset = 0;
    bool given = false;
  };

  void list_places();
  tplace* find(thandle handle);
  std::optional<tobject> object(thandle handle);
  std::optional<tentity_object> entity(thandle handle);
  bool walk_chain(thandle first, thandle last, const std::function<void(tentity_object&)>& take);

  const tsections& sections_;
  std::vector<tplace> places_;  // by rising handle
  tallowance allowance_;
  bool damaged_ = false;
};

// Over the bytes of an object, its size included.
std::uint16_t checksum_of(std::string_view bytes);

}  // namespace kv::dwg
