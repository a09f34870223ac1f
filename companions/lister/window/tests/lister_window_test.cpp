#include "companions/lister/window/lister_window.hpp"

#include "companions/lister/window/listing.hpp"
#include "platform/base/process.hpp"
#include "platform/gui/file_dialog.hpp"
#include "tests/support/recorded_canvas.hpp"
#include "tests/support/sequence_window.hpp"

#include <ranges>
#include <sstream>

namespace kv {
namespace {

using enum tlister_window::tcontrols;
using twords = std::vector<std::string>;

// An A4 sheet with ten pixels a millimetre, on which letters are half as wide as high.
struct tsheet_of_letters : tprint_job, trecorded_canvas {
  tsheet_of_letters() : trecorded_canvas({2100, 2970}) {}
  double pixels_per_mm() const override { return 10; }
  int start(std::string_view) override { return 1; }
  int new_sheet() override { return 1; }
  int finish() override { return 1; }
  tcanvas& canvas() override { return *this; }
  void set_font(const tfont& font) override {
    letter_height = -font.height;
    trecorded_canvas::set_font(font);
  }
  int letter_height = 0;
};

class lister_window : public tsequence_window_test {
 protected:
  tdialog& start() {
    tdialog& dialog = open<tlister_window>(std::vector{part.native()});
    dialog.choose(printer_list, dialog.find_entry(printer_list, pdf_printer));
    return dialog;
  }

  tpath blocks(std::string_view file, int count) {
    std::string text;
    for (int block = 1; block <= count; ++block) text += "N" + std::to_string(block) + "\r\n";
    return folder.file(file, text);
  }

  // The blocks that can be read on each page.
  static std::vector<twords> pages_of(const tpath& file) {
    EXPECT_EQ(run_program(tpath("/usr/bin/pdftotext"), {"-layout", file.native()}), 0);
    std::vector<twords> pages;
    std::istringstream text(bytes_of(file.with_extension(".txt")));
    for (std::string page; std::getline(text, page, '\f');) {
      pages.emplace_back();
      std::istringstream lines(page);
      for (std::string line; std::getline(lines, line);)
        if (line.starts_with('N')) pages.back().push_back(line);
    }
    return pages;
  }

  const tpath part = document("Part", {"Rough"}), pdf = folder / "program.pdf";
};

TEST_F(lister_window, prints_every_line_once_and_the_report_as_a_job_of_its_own) {
  blocks("Part.000.cnc", 3000);
  blocks("Part.000.rel", 5);
  tdialog& dialog = start();
  dialog.click(report_check);
  answer_next_file_question(pdf);
  answer_next_file_question(folder / "report.pdf");
  dialog.click(button_ok);
  const std::vector<twords> pages = pages_of(pdf);
  ASSERT_EQ(pages.size(), 53u);
  EXPECT_EQ(pages.back().size(), 36u);
  int block = 0;
  for (const std::string& line : pages | std::views::join) ASSERT_EQ(line, "N" + std::to_string(++block));
  EXPECT_EQ(block, 3000);
  EXPECT_EQ(pages_of(folder / "report.pdf"), (std::vector<twords>{{"N1", "N2", "N3", "N4", "N5"}}));
}

TEST_F(lister_window, puts_as_many_lines_on_a_page_as_it_is_told_and_as_fit) {
  blocks("Part.000.cnc", 70);
  for (const auto& [typed, lines] : {std::pair{"0", 58u}, {"999", 58u}, {"x", 57u}, {"2", 1u}, {"20", 17u}}) {
    start().type(lines_field, typed);
    answer_next_file_question(pdf);
    window->dialog().click(button_ok);
    EXPECT_EQ(pages_of(pdf).at(0).size(), lines) << typed;
  }
  answer_next_file_question(pdf);
  start().click(report_check);
  window->dialog().click(button_ok);
  EXPECT_EQ(pages_of(pdf).at(0).size(), 17u);
  EXPECT_EQ(error(), 2);
}

TEST_F(lister_window, heads_each_page_with_the_names_and_its_number) {
  tlisting listing(ui.texts, {tpath("/w/Part.kvr"), 1, "Rough"}, 5);
  ASSERT_EQ(listing.read(blocks("program", 13)), 0);
  EXPECT_EQ(
      listing.pages().at(6),
      (ttext_page{"File /W/PART.KVR (Sequence PART - ROUGH)" + std::string(29, ' ') + "Page   7", "", "", "N13"}));

  tlisting deep(ui.texts, {tpath("/" + std::string(90, 'w') + "/Part.kvr"), 1, "Rough"}, 5);
  ASSERT_EQ(deep.read(blocks("program", 1)), 0);
  EXPECT_EQ(deep.pages().at(0).at(0), "File ..." + std::string(32, 'W') + "/PART.KVR (Sequence PART - ROUGH) Page   1");
}

TEST_F(lister_window, makes_the_letters_of_all_pages_smaller_for_a_wide_line) {
  struct tcase {
    std::string wide;
    double letters;  // millimetres
    int printed;     // tenths
  };
  const auto letters = [](int count) { return std::string(static_cast<std::size_t>(count), 'X'); };
  for (const auto& [wide, height, printed] : {tcase{letters(99), 4, 40},
                                              {letters(99) + std::string(50, ' '), 4, 40},
                                              {letters(110), 4, 36},
                                              {letters(300), 4, 30},
                                              {letters(300), 2, 20}}) {
    tsheet_of_letters sheet;
    const std::vector<ttext_page> pages{{"N1"}, {"N2", wide}};
    EXPECT_EQ(print_text_pages(sheet, "", {.letter_height = height, .left = 6}, pages), 0);
    EXPECT_EQ(sheet.letter_height, printed) << wide;
  }
}

}  // namespace
}  // namespace kv
