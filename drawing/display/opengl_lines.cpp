#include "drawing/display/opengl_lines.hpp"

#include <GL/gl.h>
#include <cmath>

namespace kv {

namespace {
// Thinner lines would look like beads: they meet now three, now four of a pixel's samples.
constexpr float even_width = 1.2F;

struct tstipple {
  int factor;
  GLushort bits;
};

tstipple stipple_of(tline_pattern pattern) {
  switch (pattern) {
    case tline_pattern::dash:
      return {1, 0xFF00};
    case tline_pattern::dot:
      return {2, 0xAAAA};
    case tline_pattern::dash_dot:
      return {2, 0xFF18};
    default:
      return {0, 0};
  }
}
}  // namespace

void topengl_lines::add(const topengl_look& look, std::span<const tvertex> pairs) {
  constexpr std::size_t worth_a_call = 1024;
  if (look != look_) flush();
  look_ = look;
  if (pairs.size() < worth_a_call) {
    waiting_.insert(waiting_.end(), pairs.begin(), pairs.end());
    return;
  }
  flush();
  send(look, pairs, GL_LINES);
}

void topengl_lines::add_strip(const topengl_look& look, std::span<const tvertex> strip) {
  flush();
  send(look, strip, GL_LINE_STRIP);
}

void topengl_lines::flush() {
  send(look_, waiting_, GL_LINES);
  waiting_.clear();
}

void topengl_lines::send(const topengl_look& look, std::span<const tvertex> vertices, unsigned mode) const {
  if (vertices.empty()) return;
  const tstipple stipple = stipple_of(look.pattern);
  if (stipple.factor > 0) {
    glEnable(GL_LINE_STIPPLE);
    glLineStipple(static_cast<GLint>(std::lround(static_cast<float>(stipple.factor) * scale_)), stipple.bits);
  }
  glLineWidth(look.width * scale_ * even_width);
  if (look.invert) {
    glEnable(GL_COLOR_LOGIC_OP);
    glLogicOp(GL_INVERT);
  }
  glEnableClientState(GL_VERTEX_ARRAY);
  glEnableClientState(GL_COLOR_ARRAY);
  glVertexPointer(3, GL_FLOAT, sizeof(tvertex), &vertices.front().place);
  glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(tvertex), &vertices.front().colour);
  glDrawArrays(mode, 0, static_cast<GLsizei>(vertices.size()));
  glDisableClientState(GL_COLOR_ARRAY);
  glDisableClientState(GL_VERTEX_ARRAY);
  glDisable(GL_COLOR_LOGIC_OP);
  glLineWidth(scale_);
  glDisable(GL_LINE_STIPPLE);
}

}  // namespace kv
