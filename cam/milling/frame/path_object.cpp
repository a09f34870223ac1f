#include "cam/milling/frame/path_object.hpp"

#include "drawing/document/derived.hpp"
#include "drawing/document/within_memory.hpp"

#include <initializer_list>
#include <utility>

namespace kv {

namespace {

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
