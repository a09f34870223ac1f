#include "shell/files/file_dialogs.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "common/dialogs/ui.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "shell/files/preview.hpp"
#include "shell/settings/work_folders.hpp"

namespace kv {

namespace {

using tkind = tread_options::tkind;

// --- the options of reading

constexpr int first_plane = 100, automatic_box = 103, plane_group = 104, model_box = 105, paper_box = 106,
              first_curves = 110, deviation_edit = 115, simplify_box = 120;
constexpr int rapid_moves_box = 100;

const tdialog_use general_use("OPCOESLEITURA", no_help, {100, 101, 102, 103, 104, 110, 111, 112, 115, 120});
const tdialog_use dwg_use("OPCOESLEITURADWG", no_help, {100, 101, 102, 103, 104, 105, 106, 110, 111, 112, 115, 120});
const tdialog_use cnc_use("OPCOESLEITURACNC", no_help, {rapid_moves_box});

int chosen_of_three(const tdialog& dialog, int first) {
  return dialog.checked(first + 1) ? 1 : dialog.checked(first + 2) ? 2 : 0;
}

class tgeometry_options_dialog : public tdialog_program {
 public:
  explicit tgeometry_options_dialog(tread_options& options) : options_(options) {}

  void setup(tdialog& dialog) override {
    if (options_.plane < 0) {
      for (int id = first_plane; id <= plane_group; ++id) dialog.enable(id, false);
    } else {
      dialog.check(first_plane + options_.plane % tread_options::automatic_plane, true);
      dialog.check(automatic_box, options_.plane & tread_options::automatic_plane);
    }
    dialog.check(model_box, options_.spaces & tread_options::model_space);
    dialog.check(paper_box, options_.spaces & tread_options::paper_space);
    dialog.check(first_curves + options_.curves, true);
    dialog.check(simplify_box, options_.simplify);
    dialog.set_text_limit(deviation_edit, 20);
    dialog.set_text(deviation_edit, real_to_str(options_.deviation, 5));
  }

  bool can_close(tdialog& dialog) override {
    const double deviation = read_real(dialog.text(deviation_edit)).value_or(0);
    if (deviation <= 0.0001 || deviation >= 10) {
      dialog.focus(deviation_edit);
      dialog.select_all(deviation_edit);
      return false;
    }
    options_.deviation = deviation;
    options_.curves = chosen_of_three(dialog, first_curves);
    options_.simplify = dialog.checked(simplify_box);
    if (options_.plane >= 0)
      options_.plane =
          chosen_of_three(dialog, first_plane) + (dialog.checked(automatic_box) ? tread_options::automatic_plane : 0);
    if (dialog.has(model_box))
      options_.spaces = (dialog.checked(model_box) ? tread_options::model_space : 0) +
                        (dialog.checked(paper_box) ? tread_options::paper_space : 0);
    return true;
  }

 private:
  tread_options& options_;
};

// For a dialog or panel whose only answer is a check box.
class tcheck_box_dialog : public tdialog_program {
 public:
  tcheck_box_dialog(int box, bool& answer) : box_(box), answer_(answer) {}

  void setup(tdialog& dialog) override { dialog.check(box_, answer_); }
  bool can_close(tdialog& dialog) override {
    answer_ = dialog.checked(box_);
    return true;
  }

 private:
  int box_;
  bool& answer_;
};

void ask_for_options(tui& ui, tread_options& options) {
  if (options.kind == tkind::cnc) {
    tcheck_box_dialog dialog(rapid_moves_box, options.rapid_moves);
    ui.run_dialog(cnc_use.name, dialog);
  } else {
    tgeometry_options_dialog dialog(options);
    ui.run_dialog(options.kind == tkind::dwg ? dwg_use.name : general_use.name, dialog);
  }
}

// --- the panels

constexpr int work_folder_box = 101, options_button = 102;
const tdialog_use options_panel_use("DIR_OPCOES", no_help, {work_folder_box, options_button});
const tdialog_use preview_panel_use("PREVIEW", no_help, {tpreview::control});

class toptions_panel : public tcheck_box_dialog {
 public:
  toptions_panel(tui& ui, tread_options& options)
      : tcheck_box_dialog(work_folder_box, options.use_as_work_folder), ui_(ui), options_(options) {}

  void setup(tdialog& dialog) override {
    tcheck_box_dialog::setup(dialog);
    dialog.show(options_button, options_.kind != tkind::none);
  }
  bool notice(tdialog&, int id, tnotice what) override {
    if (id == options_button && what == tnotice::clicked) ask_for_options(ui_, options_);
    return false;
  }

 private:
  tui& ui_;
  tread_options& options_;
};

struct tpreview_panel : tdialog_program {
  void draw(tdialog&, int, tcanvas& canvas) override { preview.draw(canvas); }
  tpreview preview;
};

// --- the questions

tpath folder_to_begin_in(tmain_window& main) {
  const tpath folder = find_path(main.state<twork_folders>().current);
  return folder_exists(folder) ? full_path(folder) : current_folder();
}

tfile_question question_for(tmain_window& main, const std::string& title, const tfile_filters& filters) {
  return {.caption = title, .filters = filters, .folder = folder_to_begin_in(main)};
}

std::optional<tpath> ask_with_panel(tmain_window& main, tfile_question& question, const tdialog_use& use,
                                    tdialog_program& program) {
  const tdialog_description panel = main.ui().describe(use.name);
  question.panel = &panel;
  question.panel_program = &program;
  return ask_for_file(&main.window(), question);
}

std::optional<tpath> ask_with_options(tmain_window& main, tfile_question& question, tread_options& options) {
  toptions_panel panel(main.ui(), options);
  return ask_with_panel(main, question, options_panel_use, panel);
}

}  // namespace

std::optional<tpath> choose_open_document(tmain_window& main, const std::string& title) {
  tfile_question question = question_for(
      main, title,
      {{"Kelvorane (*.kvr)", {"*.kvr"}}, {"Kelvorane (*.aut)", {"*.aut"}}, {"Kelvorane (*.kv~)", {"*.kv~"}}});
  question.extension = ".kvr";
  tpreview_panel panel;
  question.on_selection = [&](tdialog& dialog, const tpath& selected) { panel.preview.show(dialog, selected); };
  return ask_with_panel(main, question, preview_panel_use, panel);
}

tpath folder_to_save_in(tmain_window& main, const tpath& file) {
  const tpath folder = file.folder();
  return folder_exists(folder) && volume_kind(folder) != tvolume::temporary ? full_path(folder)
                                                                            : folder_to_begin_in(main);
}

std::optional<tpath> choose_save_file(tmain_window& main, const std::string& title, const tfile_filters& filters,
                                      int& filter, const tpath& name, const std::string& extension) {
  tfile_question question = question_for(main, title, filters);
  question.filter = filter;
  question.folder = folder_to_save_in(main, name);
  question.name = name.name();
  question.extension = extension;
  question.for_writing = true;
  const std::optional<tpath> file = ask_for_file(&main.window(), question);
  filter = question.filter;
  return file;
}

std::optional<tpath> choose_open_with_options(tmain_window& main, const std::string& title,
                                              const tfile_filters& filters, tread_options& options) {
  tfile_question question = question_for(main, title, filters);
  return ask_with_options(main, question, options);
}

std::optional<tpath> choose_open_cnc(tmain_window& main, const std::string& title, const tfile_filters& filters,
                                     int& filter, bool& use_as_work_folder, bool& rapid_moves) {
  tread_options options{.use_as_work_folder = use_as_work_folder, .kind = tkind::cnc, .rapid_moves = rapid_moves};
  tfile_question question = question_for(main, title, filters);
  question.filter = filter;
  const std::optional<tpath> file = ask_with_options(main, question, options);
  filter = question.filter;
  use_as_work_folder = options.use_as_work_folder;
  rapid_moves = options.rapid_moves;
  return file;
}

}  // namespace kv
