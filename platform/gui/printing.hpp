#pragma once
// A sheet of paper, or a page of a PDF file.
#include "platform/base/path.hpp"
#include "platform/gui/canvas.hpp"

#include <memory>
#include <string>
#include <string_view>

namespace kv {

struct tprint_target {
  std::string printer;  // by its name in the system; empty = the PDF file
  tpath file;
  double width = 210, height = 297;  // of the sheet as it is read, millimetres
  bool colour = true;
};

class tprint_job {
 public:
  virtual ~tprint_job() = default;
  virtual double pixels_per_mm() const = 0;
  // Both answer 1, or a code up to 0 when it failed: 0 and -1 = an error, -2 = stopped by the operator or the printer,
  // -3 = not enough space.
  virtual int start(std::string_view document) = 0;
  virtual int finish() = 0;
  // The whole sheet, from its edge; after start().
  virtual tcanvas& canvas() = 0;
};
std::unique_ptr<tprint_job> make_print_job(const tprint_target&);

}  // namespace kv
