#pragma once
// The ".kvr" file of a drawing: everything that the document holds, its sequences, and a small picture of it at the
// end. Files of the versions 3.0, 4.0 and 4.5 are read; 4.0 and 4.5 are written, as tdocument::file_variant says. Every
// call answers with a message number, 0 = success.
#include "drawing/view/view.hpp"
#include "platform/base/bitmap.hpp"

#include <optional>
#include <string>

namespace kv {

// Replaces the drawing by that of a file, which the document then holds; one that another program holds, or that is
// write-protected, is read_only. After a failure the document is new and untitled.
int read_drawing_file(tgraphic_view& view, const tpath& name);

enum class tsaving {
  plain,
  keep_old,  // the version before stays beside the drawing, ending in ".kv~"
  autosave,  // beside the drawing, ending in ".aut"; the document stays modified and the drawing untouched
};
// The drawing gets the name and holds its file, which ends with the preview if there is room for it. After a failure
// the older file stands as it was. 5 when another program holds it.
int write_drawing_file(tdocument& document, const tpath& name, tsaving saving = tsaving::plain,
                       const tbitmap* preview = nullptr);

// Whether version 4.0 can hold the drawing (file_variant 0), and whether the first form of version 4.5 can (1).
bool fits_old_format(const tdocument& document);
bool old_format_objects_ok(const tdocument& document);

// --- parts of a file, also of one that another program holds

// Adds the construction elements, paths, texts and dimensions to a document, all of them or none: to look at them, or
// to insert them into a drawing.
int read_drawing_header(tdocument& document, const tpath& name);
// Empty when there is none.
std::string read_drawing_description(const tpath& name);
std::optional<tbitmap> read_drawing_preview(const tpath& name);

}  // namespace kv
