#pragma once
// A picture that OpenGL draws (compatibility profile, with depth and stencil), with or without a display. It has two
// images: the hidden one takes shape unseen, the visible one is what the window shows.
#include "platform/base/bitmap.hpp"
#include "platform/gui/pixels.hpp"

#include <memory>

namespace kv {

enum class topengl_image { hidden, visible, both };

class topengl_surface {
 public:
  enum class tfailure { none, no_context = 1, no_format = 2 };
  // Null with the reason when the machine has no such thing.
  static std::unique_ptr<topengl_surface> make(tfailure& failure);
  ~topengl_surface();
  topengl_surface(const topengl_surface&) = delete;
  topengl_surface& operator=(const topengl_surface&) = delete;

  // A change of size or smoothness leaves both images black.
  void resize(tpixels);
  tpixels size() const { return size_; }
  // Smooth lines come from several samples a pixel. Depth and stencil can be read back only without them.
  void set_smooth(bool);
  bool smooth() const { return smooth_; }

  // From here on OpenGL's calls go to this surface and image.
  void draw_on(topengl_image);
  // The same, and fills it with a colour.
  void clear(topengl_image, tcolour);
  // The hidden image becomes the visible one; with `copy` it also stays as it is, else it holds anything.
  void present(bool copy = false);
  // The visible image; a bitmap that is read into again and again keeps its memory.
  void read(tbitmap& picture);
  tbitmap read();

 private:
  struct tcontext;
  struct tbuffers;
  explicit topengl_surface(std::unique_ptr<tcontext>);
  bool rebuild();

  std::unique_ptr<tcontext> context_;
  std::unique_ptr<tbuffers> buffers_;
  tpixels size_{1, 1};
  bool smooth_ = true;
};

}  // namespace kv
