#include "drawing/printing/print_dialog.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {

namespace {
constexpr int to_file = 102;
constexpr int black = 110, colour = 111, keep_scale = 112, fit_page = 113, landscape = 114, portrait = 115;
constexpr int show_margins = 116, header = 130, footer = 131, preview = 150;
constexpr int margin_too_small = 430;
constexpr int least_margin = 10, room_for_text = 60;  // tenths of a millimetre

struct tmargin {
  int id;
  int tpage::*wanted;
  int tpaper_edges::*least;
};
constexpr tmargin margins[] = {{120, &tpage::left, &tpaper_edges::left},
                               {121, &tpage::right, &tpaper_edges::right},
                               {122, &tpage::top, &tpaper_edges::top},
                               {123, &tpage::bottom, &tpaper_edges::bottom}};

const tdialog_use print_use("PRINT", 213,
                            {100,       101,      to_file,      black,     colour,        keep_scale, fit_page,
                             landscape, portrait, show_margins, 120,       121,           122,        123,
                             header,    footer,   preview,      button_ok, button_cancel, button_help});

int nearest(double value) { return static_cast<int>(std::lround(value)); }

// Millimetres; a minus sign is a slip, and what is no number is too small for any printer.
int margin_of(const std::string& text) {
  const double typed = std::abs(read_real(text).value_or(0) * 10);
  return typed < widest_margin ? nearest(typed) : widest_margin;
}
}  // namespace

void tprint_dialog::setup(tdialog& dialog) {
  for (const tmargin& margin : margins) dialog.set_text_limit(margin.id, 8);
  for (int id : {header, footer}) dialog.set_text_limit(id, 255);
  tprinter_dialog::setup(dialog);
  dialog.check(settings_.fit ? fit_page : keep_scale, true);
  dialog.check(show_margins, settings_.show_margins);
}

void tprint_dialog::printer_changed() {
  tdialog& shown = dialog();
  shown.enable(button_ok, has_printer());
  shown.enable(to_file, has_printer() && !printer().to_file);
  shown.check(to_file, has_printer() && chosen().to_file);
  if (has_printer()) {
    if (!printer().has_colours) settings_.colour = false;
    shown.enable(colour, printer().has_colours);
    shown.check(settings_.colour ? colour : black, true);
    printer_setup().colour = settings_.colour;
    shown.check(printer_setup().landscape ? landscape : portrait, true);
    apply_page_limits();
  }
  refresh_preview();
}

void tprint_dialog::apply_page_limits() {
  const tpaper& paper = printer_setup().paper;
  settings_.width = paper.width;
  settings_.height = paper.height;
  if (printer_setup().landscape) std::swap(settings_.width, settings_.height);

  least_margins_ = white_edges();
  if (!settings_.header.empty()) least_margins_.top += room_for_text;
  if (!settings_.footer.empty()) least_margins_.bottom += room_for_text;
  for (const auto& [id, wanted, least] : margins) {
    least_margins_.*least = std::max(least_margins_.*least, least_margin);
    settings_.*wanted = std::max(settings_.*wanted, least_margins_.*least);
    dialog().set_text(id, real_to_str(settings_.*wanted / 10.0, 1));
  }
  dialog().set_text(header, expand_page_text(texts_, settings_.header));
  dialog().set_text(footer, expand_page_text(texts_, settings_.footer));
}

bool tprint_dialog::notice(tdialog& dialog, int id, tnotice what) {
  if (has_printer()) {
    if (what == tnotice::clicked) clicked(id);
    if (what == tnotice::left) read_margin(id);
    if (id == header || id == footer) edit_page_text(id, what);
  }
  return tprinter_dialog::notice(dialog, id, what);
}

void tprint_dialog::clicked(int id) {
  const tdialog& shown = dialog();
  switch (id) {
    case to_file:
      chosen().to_file = shown.checked(to_file);
      return;
    case black:
    case colour:
      settings_.colour = printer_setup().colour = shown.checked(colour);
      return refresh_preview();
    case keep_scale:
    case fit_page:
      settings_.fit = shown.checked(fit_page);
      return refresh_preview();
    case landscape:
    case portrait:
      printer_setup().landscape = shown.checked(landscape);
      return printer_changed();
    case show_margins:
      settings_.show_margins = shown.checked(show_margins);
      return refresh_preview();
    default:
      return;
  }
}

void tprint_dialog::read_margin(int id) {
  for (const tmargin& margin : margins) {
    if (margin.id != id) continue;
    settings_.*margin.wanted = margin_of(dialog().text(id));
    refresh_preview();
  }
}

// The operator sees what will be printed, and the template while he is in the field.
void tprint_dialog::edit_page_text(int id, tnotice what) {
  std::string& page_text = id == header ? settings_.header : settings_.footer;
  if (what == tnotice::focused) dialog().set_text(id, page_text);
  if (what != tnotice::left) return;
  page_text = dialog().text(id);
  dialog().set_text(id, expand_page_text(texts_, page_text));
  refresh_preview();
}

bool tprint_dialog::can_close(tdialog& shown) {
  if (!has_printer()) return false;
  // The Enter key leaves no field.
  if (const int id = shown.focused(); id == header) settings_.header = shown.text(id);
  else if (id == footer) settings_.footer = shown.text(id);
  int too_small = 0;
  for (const auto& [id, wanted, least] : margins) {
    settings_.*wanted = margin_of(shown.text(id));
    if (settings_.*wanted < least_margins_.*least) too_small = id;
  }
  if (too_small == 0) return tprinter_dialog::can_close(shown);
  ui().errors.show_error(margin_too_small);
  shown.focus(too_small);
  return false;
}

void tprint_dialog::refresh_preview() {
  preview_.reset();
  dialog().repaint(preview);
}

void tprint_dialog::draw(tdialog&, int id, tcanvas& canvas) {
  if (id != preview || !has_printer()) return;
  const tpixels room = canvas.size();
  const double pixels = std::min(room.width * 1.0 / settings_.width, room.height * 1.0 / settings_.height);  // a tenth
  const tpixels sheet{std::max(1, nearest(settings_.width * pixels)), std::max(1, nearest(settings_.height * pixels))};
  if (!preview_ || tpixels{preview_->width, preview_->height} != sheet) {
    const auto count = static_cast<std::size_t>(sheet.width) * static_cast<std::size_t>(sheet.height);
    preview_ = tbitmap{sheet.width, sheet.height, std::vector<std::uint32_t>(count, 0xFFFFFF)};
    draw_page_(page_to_print(settings_, texts_), *make_canvas(*preview_), pixels * 10);
  }
  canvas.fill({0, 0, room.width, room.height}, 0);
  canvas.bitmap({(room.width - sheet.width) / 2, (room.height - sheet.height) / 2}, *preview_);
}

}  // namespace kv
