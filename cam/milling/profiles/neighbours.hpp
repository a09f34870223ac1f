#pragma once
// The other contours that the command outlines. On the way to its own one the tool can cut them.
#include "cam/milling/frame/milling_job.hpp"

#include <vector>

namespace kv {

// Those that the tool cuts when its centre goes these ways and needs so much room beside a wall.
std::vector<const tdrawing_object*> neighbours_cut(const tmilling_job& job, const tmoves& ways, double room);

// Whether a neighbour is to stay whole. Contours that overlap aren't, nor what the finished pass of this one cuts, nor
// laps that were drawn round a part or along an edge to clear the stock.
bool is_part(const tmilling_job& job, const tdrawing_object& neighbour, double room);
// The walls of the neighbours that are parts and whose boxes meet this one.
tmoves parts_near(const tmilling_job& job, const tbox& box, double room);

}  // namespace kv
