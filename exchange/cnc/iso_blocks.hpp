#pragma once
// Blocks of address letters with numbers, and the keyword language, which says the same in other words.
#include "exchange/cnc/cnc_moves.hpp"
#include "exchange/import/lost_lines.hpp"

#include <string>
#include <string_view>

namespace kv {

class tiso_blocks {
 public:
  tiso_blocks(const tcnc_format& format, tcnc_moves& moves, tlost_lines& lost)
      : format_(format), moves_(moves), lost_(lost) {}
  void read_line(int number, std::string_view line);
  void finish();  // a block of keywords goes on until the next begins

 private:
  std::string_view without_comments(std::string_view line) const;
  void read_blocks(int line_number, std::string_view line, std::string_view text);
  std::string addresses_of(std::string_view block) const;
  bool take_centre_words(std::string& block);

  const tcnc_format& format_;
  tcnc_moves& moves_;
  tlost_lines& lost_;
  std::string open_block_, centre_words_;
  int open_number_ = 0;  // of the line where the open block begins
  std::string open_line_;
};

}  // namespace kv
