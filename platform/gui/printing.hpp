#pragma once
// Printers, and what they print on: a sheet of paper, or a page of a PDF file.
#include "platform/files/path.hpp"
#include "platform/gui/canvas.hpp"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Tenths of a millimetre, upright.
struct tpaper {
  std::string name;
  int width = 0, height = 0;
  friend bool operator==(const tpaper&, const tpaper&) = default;
};

// What the operator sets up in a printer.
struct tprinter_setup {
  tpaper paper;
  bool landscape = false;
  bool colour = true;
  friend bool operator==(const tprinter_setup&, const tprinter_setup&) = default;
};

struct tprinter {
  tprinter_setup setup;  // as it stands in the system
  std::vector<tpaper> papers;
  bool has_colours = true;
  bool to_file = false;  // prints into files only
};

// Edges of the sheet as it is read that stay white whatever is printed, tenths of a millimetre.
struct tpaper_edges {
  int left = 0, top = 0, right = 0, bottom = 0;
};

class tprinters {
 public:
  virtual ~tprinters() = default;
  virtual std::vector<std::string> names() = 0;
  virtual std::string usual() = 0;  // the one that the system prefers
  // None when it doesn't answer.
  virtual std::optional<tprinter> find(std::string_view name) = 0;
  virtual tpaper_edges white_edges(std::string_view name, const tprinter_setup&) = 0;
};
// Those of the system, and last the one that makes PDF files.
tprinters& system_printers();
inline constexpr std::string_view pdf_printer = "Kelvorane PDF";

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
  // These answer 1, or a code up to 0 when it failed: 0 and -1 = an error, -2 = stopped by the program, -3 = by the
  // operator, -4 = the disk is full, -5 = not enough memory.
  virtual int start(std::string_view document) = 0;
  virtual int new_sheet() = 0;
  virtual int finish() = 0;
  // The whole sheet, from its edge; after start().
  virtual tcanvas& canvas() = 0;
};
// The message number for such an answer.
constexpr int print_error(int code) { return code > 0 ? 0 : 205 + code; }
// A PDF file replaces an older one when it is whole.
std::unique_ptr<tprint_job> make_print_job(const tprint_target&);

}  // namespace kv
