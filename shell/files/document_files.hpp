#pragma once
// The drawing of the main window and its file. Each of these tells the operator what went wrong.
#include "platform/files/path.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

void file_new(tmain_window&);
// Asks about a modified drawing first. After a failure the drawing is new.
void open_document(tmain_window&, const tpath&);
// Adds the construction elements, paths, texts and dimensions of a file.
void insert_document(tmain_window&, const tpath&);

// An untitled, imported or read-only drawing asks for a name; an empty one isn't written.
void save_document(tmain_window&);
void save_document_as(tmain_window&);
// Offers to save a modified drawing; false when the operator wants to keep it open.
bool ask_save_document(tmain_window&);

tpath untitled_drawing();  // the name of one that has none
bool is_untitled(tmain_window&);
bool needs_name(tmain_window&);  // it is untitled, imported or read-only
bool has_file(tmain_window&);    // and isn't untitled, or imported and not saved yet
// An untitled drawing takes the name of an imported file, which the next save proposes.
void rename_after_import(tmain_window&, const tpath& imported);
void update_caption(tmain_window&);
// At most 255 characters, 251 without the folder.
bool valid_document_path(const tpath&);

}  // namespace kv
