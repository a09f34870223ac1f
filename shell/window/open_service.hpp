#pragma once
// Files that other programs hand to the running one. Who reads a kind of file registers its extension:
//
//   const tfile_opener opens_drawings(".kvr", [](tmain_window& main, const tpath& file) { ... });
#include "platform/files/path.hpp"
#include "shell/window/main_window.hpp"

#include <functional>
#include <string_view>

namespace kv {

struct tfile_opener {
  tfile_opener(std::string_view extension, void (*open)(tmain_window&, const tpath&));
};

// Waits until no modal dialog is open, interrupts what runs, and opens the file by its extension, in any letter case.
// Other extensions do nothing.
void serve_file(tmain_window&, const tpath&);
// At once, with the opener of that extension, whatever the file's own.
void open_file_as(tmain_window&, std::string_view extension, const tpath&);

// Runs the work now, or as soon as no modal dialog is open and no question waits in the drawing.
void when_operator_is_free(tmain_window&, std::function<void()> work);

}  // namespace kv
