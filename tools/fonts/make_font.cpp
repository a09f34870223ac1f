// make_font FILE.pft FACE [FACE]: writes a stroke font from an installed outline font; what the first face lacks comes
// from the second.
#include "drawing/text/font_writer.hpp"
#include "platform/base/files.hpp"

#include <iostream>

int main(int count, char** words) {
  if (count < 3) {
    std::cerr << "make_font FILE.pft FACE [FACE]\n";
    return 2;
  }
  std::unique_ptr<kv::toutline_font> faces[2];
  for (int i = 2; i < count && i < 4; ++i) {
    faces[i - 2] = kv::toutline_font::installed(words[i]);
    if (faces[i - 2]) continue;
    std::cerr << "There is no font \"" << words[i] << "\" on this machine.\n";
    return 1;
  }
  const kv::tpath file{std::string(words[1])};
  const int failed = kv::replace_whole_file(file, kv::stroke_font_text(*faces[0], faces[1].get()));
  if (failed) std::cerr << words[1] << " can't be written: result " << failed << "\n";
  return failed ? 1 : 0;
}
