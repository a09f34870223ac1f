#pragma once
// The fields of the global section or of one entity of an IGES file. A field that is missing, empty or not what is
// asked for reads as 0 or empty.
#include "drawing/curves/spline.hpp"

#include <string_view>

namespace kv {

struct tiges_delimiters {
  char parameter = ',', record = ';';
};

class tiges_scanner {
 public:
  // The text is in capitals, and must last.
  explicit tiges_scanner(std::string_view text, tiges_delimiters with = {}) : delimiters(with), text_(text) {}

  int read_int();
  double read_real();
  tpoint read_pair();
  tpoint3 read_triple();
  std::string_view read_string();  // "3HABC"
  // Whether a field was asked for behind the last: the end of every loop whose count comes from the file.
  bool ran_out() const { return ran_out_; }

  tiges_delimiters delimiters;

 private:
  void skip_blanks();
  void pass_delimiter();
  std::string_view read_field();

  std::string_view text_;
  bool ran_out_ = false;
};

}  // namespace kv
