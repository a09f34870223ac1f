#pragma once
// Blocks of address letters with numbers, and the keyword language, which says the same in other words.
#include "exchange/cnc/cnc_moves.hpp"

#include <string>
#include <string_view>

namespace kv {

// Takes the number from the front of the text: millimetres by the format, 0 for what is no number.
double take_cnc_coordinate(std::string_view& text, const tcnc_format& format);

class tiso_blocks {
 public:
  tiso_blocks(const tcnc_format& format, tcnc_moves& moves) : format_(format), moves_(moves) {}
  void read_line(std::string_view line);
  void finish();  // a block of keywords goes on until the next begins

 private:
  void read_blocks(std::string_view text);
  std::string keywords_as_addresses(std::string block);
  tcnc_block block_of(std::string_view words) const;
  void take_axis(char letter, double value, tcnc_block& block) const;

  const tcnc_format& format_;
  tcnc_moves& moves_;
  std::string open_block_, centre_words_;
};

}  // namespace kv
