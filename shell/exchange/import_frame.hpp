#pragma once
// What all import commands do around their reader: file and options before it; layers, view, name and folder after it.
#include "exchange/import/import_options.hpp"
#include "exchange/import/layers.hpp"
#include "shell/files/file_dialogs.hpp"

#include <functional>

namespace kv {

// Reads the file, and ends with one of the functions below.
using timport_step = std::function<void(tmain_window&, const tpath&)>;

// Asks for a file under a title of the numbered texts, with the options of that kind, and reads it.
void run_import_command(tmain_window&, int title_text, const tfile_filters&, tread_options::tkind, const timport_step&);
// The same for a file that has been asked for.
void import_chosen_file(tmain_window&, const tpath&, const timport_step&);

// As the operator chose them last.
timport_options import_options(tmain_window&);

// Fits the view to the drawing, or shows the error with its line. True for the first.
bool show_import(tmain_window&, const tline_result&);
// The same, and without an error an untitled drawing takes the file's name, and lost lines are told.
void finish_import(tmain_window&, const tpath&, const tline_result&);
// The same, after the operator has chosen the layers; he is asked whatever the error.
void finish_layered_import(tmain_window&, const tpath&, tlayered_import);

}  // namespace kv
