// Draws a document without a display:
//   picture FILE.kvr OUT.png|OUT.pdf [WIDTHxHEIGHT] [xmin,ymin,xmax,ymax] [turn about x,y,z in degrees]
// A picture takes the way of the window, a PDF that of the printer.
#include "devtools/picture/view_arguments.hpp"
#include "drawing/display/page.hpp"
#include "drawing/file/drawing_file.hpp"
#include "platform/gui/application.hpp"

#include <cstdlib>
#include <iostream>
#include <string>
#include <vector>

using namespace kv;

namespace {

// What the arguments behind the files ask for, or everything in 1200 x 800 pixels.
void set_up_view(tgraphics_device& device, const std::vector<std::string>& words) {
  set_size(device, words.size() > 2 ? words[2] : "1200x800");
  if (words.size() > 4) set_turn(device, words[4]);
  device.zoom_all();
  if (words.size() > 3 && !words[3].empty()) set_window(device, words[3]);
}

bool print(tgraphics_device& device, const tpath& pdf) {
  tpage page{.colour = true};
  if (device.scale.client_width > device.scale.client_height) std::swap(page.width, page.height);
  const auto job = make_print_job({.file = pdf, .width = page.width / 10.0, .height = page.height / 10.0});
  return print_page(device, page, default_print_colours(), *job) == 0;
}

bool draw(tgraphics_device& device, const tpath& png) {
  if (device.create_gl() != topengl_surface::tfailure::none) {
    std::cerr << "picture: no OpenGL here\n";
    return false;
  }
  device.redraw(false);
  return save_png(device.surface()->read(), png);
}

}  // namespace

int main(int count, char** arguments) {
  if (!std::getenv("QT_QPA_PLATFORM")) setenv("QT_QPA_PLATFORM", "offscreen", 1);
  tapplication application(count, arguments);
  const std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() < 2) {
    std::cerr << "picture FILE.kvr OUT.png|OUT.pdf [WIDTHxHEIGHT] [xmin,ymin,xmax,ymax] [turn x,y,z]\n";
    return 2;
  }
  tgraphics_device device;
  if (const int error = read_drawing_file(device, tpath(words[0])); error != 0) {
    std::cerr << "picture: " << words[0] << ": error " << error << '\n';
    return 1;
  }
  set_up_view(device, words);
  const tpath out(words[1]);
  return (words[1].ends_with(".pdf") ? print(device, out) : draw(device, out)) ? 0 : 1;
}
