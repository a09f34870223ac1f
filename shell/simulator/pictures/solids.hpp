#pragma once
// Solids, and the stretches of the viewer's rays that lie in them.
#include "shell/simulator/pictures/camera.hpp"
#include "shell/simulator/pictures/frame.hpp"

#include <array>
#include <functional>
#include <vector>

namespace kv {

// --- tools and what they sweep

struct tmesh_vertex {
  tspot place, normal;  // outwards
};
using tfacet = std::array<tmesh_vertex, 4>;  // two corners of a triangle are the same
// Counts as convex: all is inside that lies between its facets on a ray.
using tmesh = std::vector<tfacet>;

// From the nearest to the farthest facet, pixel by pixel.
class tmesh_depths {
 public:
  struct tdepths {
    float near = 1e30F, far = -1e30F;
    tshade shade;
  };
  // Of a tool one sees the outside of the near facets, of a cut the inside of the far ones.
  enum class tseen { near, far };

  // Calls `pixel(x, y, depths)` for each that the mesh covers, and answers their bounds.
  template <class Pixel>
  tscreen_box scan(const tmesh& mesh, const tcamera& camera, tseen seen, Pixel pixel) {
    draw(mesh, camera, seen);
    const tdepths* depths = depths_.data();
    for (int y = box_.top; y < box_.bottom; ++y)
      for (int x = box_.left; x < box_.right; ++x, ++depths)
        if (depths->near <= depths->far) pixel(x, y, *depths);
    return box_;
  }

 private:
  struct tcorner;
  void draw(const tmesh& mesh, const tcamera& camera, tseen seen);
  void draw_triangle(std::array<tcorner, 3> corners, tpixels size, tseen seen);

  tscreen_box box_;
  std::vector<tspot> places_;
  std::vector<tdepths> depths_;
};

// The edges of the facets that face the viewer.
void draw_edges(const tmesh& mesh, const tcamera& camera, tcolour colour, tdrawn_frame& frame);

// --- stock, and what falls out of it

// Between two level polygons, whose corners belong together one by one. They may have any shape.
struct tprism {
  std::vector<tspot> first, second;
};

struct tstretch {
  float near = 0, far = 0;
  tshade near_shade, far_shade;  // of the sides that face the viewer
};
using tstretches = std::vector<tstretch>;  // the nearest first
// Calls for every pixel that the prism covers.
void scan_prism(const tprism&, const tcamera&, const std::function<void(int x, int y, const tstretches&)>& pixel);

void draw_edges(const tprism& prism, const tcamera& camera, tcolour colour, tdrawn_frame& frame);
// Positive when it runs counter-clockwise seen from above.
double enclosed_area(const std::vector<tspot>& polygon);

}  // namespace kv
