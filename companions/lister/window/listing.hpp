#pragma once
// A file as numbered pages, each under a header of three lines.
#include "common/dialogs/sequence_lists.hpp"
#include "common/printing/text_pages.hpp"
#include "common/translations/ui_texts.hpp"

#include <deque>
#include <string>
#include <vector>

namespace kv {

class tlisting {
 public:
  // The header's lines are among those of a page, which always has one of the file.
  tlisting(const tui_texts& texts, const tchosen_sequence& sequence, int lines_a_page);

  // A message number; what was read before an error stays.
  int read(const tpath& file);
  const std::vector<ttext_page>& pages() const { return pages_; }

 private:
  void add(std::string line);

  std::string header_;  // without the number
  std::size_t lines_a_page_;
  std::deque<std::string> lines_;  // which the pages point at
  std::vector<ttext_page> pages_;
};

}  // namespace kv
