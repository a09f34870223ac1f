#pragma once
// The light in which the simulation shows solids, and a small scene to judge it by.
#include "common/geometry/matrices.hpp"
#include "drawing/display/graphics_device.hpp"

namespace kv {

struct tlighting {
  tvec3 direction{0.3469F, 0.4988F, 0.7943F};  // towards the light, as the operator sits
  float ambient = 0.2F, diffuse = 0.6F, specular = 0.2F, shininess = 1;
};

// OpenGL's light 0 and the material of front faces.
void sim_lighting(const tlighting& lighting);
// Instead of the drawing: a cube and a ball in the middle of the window, and a small yellow ball where the light is.
void draw_lighting_preview(tgraphics_device& device, const tlighting& lighting);

}  // namespace kv
