#pragma once
// The dialog before a drawing is printed, with a picture of the page as it will be.
#include "common/printing/printer_dialog.hpp"
#include "drawing/printing/print_settings.hpp"

#include <functional>
#include <optional>

namespace kv {

using tpage_drawing = std::function<void(const tpage&, tcanvas& sheet, double pixels_per_mm)>;

// The settings change at once, whatever ends the dialog.
class tprint_dialog : public tprinter_dialog {
 public:
  tprint_dialog(tui& ui, tprinters& printers, tchosen_printer& choice, tprint_settings& settings,
                const tprinting_object& texts, tpage_drawing draw_page)
      : tprinter_dialog(ui, printers, choice, 213),
        settings_(settings),
        texts_(texts),
        draw_page_(std::move(draw_page)) {}

  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;
  bool can_close(tdialog&) override;
  void draw(tdialog&, int id, tcanvas&) override;

 private:
  void printer_changed() override;
  void apply_page_limits();
  void clicked(int id);
  void read_margin(int id);
  void edit_page_text(int id, tnotice);
  void refresh_preview();

  tprint_settings& settings_;
  const tprinting_object& texts_;
  tpage_drawing draw_page_;
  tpaper_edges least_margins_;
  std::optional<tbitmap> preview_;  // the sheet
};

}  // namespace kv
