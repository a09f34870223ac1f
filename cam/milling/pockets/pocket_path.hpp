#pragma once
// Pockets and facing: all that lies inside a boundary and outside its islands is cleared.
#include "cam/milling/frame/milling_job.hpp"

#include <vector>

namespace kv {

// The generator of uf_pock and uf_facear; the widest contour is the boundary. Errors: 320 for an open contour, whose
// ends are marked; 290, 321 and 442 where the tool doesn't fit; 446 where the first ramp doesn't; 326; 8. Warnings: 507
// where a later one doesn't, 371 when the tool doesn't reach everything, leads_cut_contour, and section_not_followed.
int pocket_and_face_path(tmilling_job& job, std::vector<tdrawing_object*> contours);

}  // namespace kv
