#include "cam/milling/path_object.hpp"

#include "drawing/document/derived.hpp"
#include "drawing/document/within_memory.hpp"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <utility>

namespace kv {

namespace {

bool all_sound(std::initializer_list<double> numbers) {
  return std::ranges::all_of(numbers, [](double number) { return std::abs(number) <= 1e9; });
}

bool add_image(tdocument& drawing, tdrawing_object& path, tipo_trajet type, tcolors colour, double height) {
  tdrawing_object* image = drawing.create_derived_object(path, "Imagem", type != tt_nula ? type : path.type);
  if (!image) return false;
  image->height = height;
  auto copy = [&] {
    tmoves moves(path.elements().begin(), path.elements().end());
    for (telement& move : moves) move.set_colour(colour);
    image->set_elements(std::move(moves));
  };
  if (type != tt_nula && !within_memory(copy)) return false;
  build_image_object(drawing, path);
  return true;
}

}  // namespace

bool are_sound(const tmilling_parameters& p, double top, double bottom) {
  return all_sound({top, bottom, p.diam, p.vcomp, p.raiopo, p.prof, p.passe, p.angdes, p.profile_allowance, p.raioes,
                    p.angram, p.folga, p.Raio_Arred, p.chord_tolerance, p.rosca_ang_filete, p.entry_point.x,
                    p.entry_point.y, p.exit_point.x, p.exit_point.y});
}

bool are_sound(const tmoves& moves) {
  return std::ranges::all_of(moves, [](const telement& move) {
    const tpoint start = element_start_point(move), end = element_end_point(move);
    return all_sound({start.x, start.y, end.x, end.y, element_end_angle(move, false), element_z_at(move, false),
                      element_z_at(move, true)});
  });
}

tdrawing_object* create_path_object(tmilling_job& job, std::string_view name, tipo_trajet image_type) {
  tdrawing_object* path = job.drawing.create_object(name, tt_usin);
  if (!path) return nullptr;
  path->height = job.top;
  path->parameters = job.parameters.block();
  for (telement& move : job.path) move.set_colour(job.colours.machining);
  path->set_elements(std::move(job.path));
  if (add_image(job.drawing, *path, image_type, job.colours.auxiliary, job.bottom)) return path;
  job.drawing.delete_object(*path);
  return nullptr;
}

}  // namespace kv
